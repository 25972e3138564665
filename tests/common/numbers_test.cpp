#include "common/text/numbers.h"

#include <gtest/gtest.h>
#include <cmath>
#include <set>

#include "spare/common/filetime.h"
#include "framework/file.h"
#include "spare/common/numbers.h"
#include "tests/support/folder.h"

TEST(Numbers, GuidsCanBeFileNames)
{
    const CString first = NewGuidString(), second = NewGuidString();
    EXPECT_NE(first, second);
    ASSERT_EQ(first.size(), 36u);
    for (size_t i = 0; i < first.size(); ++i)
        EXPECT_TRUE(i == 8 || i == 13 || i == 18 || i == 23 ? first[i] == '-' : isxdigit(first[i])) << first;
}

TEST(Numbers, RandomNumbersReachBothEnds)
{
    SeedRandom(5);
    std::set<int> seen;
    std::vector<int> sequence;
    for (int i = 0; i < 200; ++i) {
        sequence.push_back(RandomInRange(-2, 2));
        seen.insert(sequence.back());
    }
    EXPECT_EQ(seen, (std::set{-2, -1, 0, 1, 2}));
    SeedRandom(5);
    for (int value : sequence) EXPECT_EQ(RandomInRange(-2, 2), value);
    EXPECT_EQ(RandomInRange(7, 7), 7);
}

TEST(Numbers, SmallSums)
{
    const int powers[][3] = {{10, 2, 3}, {8, 2, 3}, {7, 2, 2}, {1, 2, 0}, {0, 2, -1}, {1000, 10, 3}};
    for (const auto& [value, base, index] : powers) EXPECT_EQ(FloorPowerIndex(value, base), index) << value;
    EXPECT_DOUBLE_EQ(PointDistance(100'000, 0, 0, -100'000), 100'000 * std::sqrt(2));
    const RECT outer{0, 0, 10, 10};
    EXPECT_TRUE(RectContains(outer, outer));
    EXPECT_FALSE(RectContains({0, 0, 11, 10}, outer));
    EXPECT_FALSE(RectContains({0, -1, 10, 10}, outer));
}

TEST(FileTime, TextOfTheLocalTime)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a";
    EXPECT_FALSE(GetFileTimeTexts(path));
    ASSERT_TRUE(ReplaceWholeFile(path, "x"));
    const SYSTEMTIME local{.wYear = 2026, .wMonth = 1, .wDay = 31, .wHour = 9, .wMinute = 5};
    SYSTEMTIME utc;
    FILETIME time;
    TzSpecificLocalTimeToSystemTime(nullptr, &local, &utc);
    SystemTimeToFileTime(&utc, &time);
    SetFileTime(OpenFileHandle(path, GENERIC_WRITE, 0, OPEN_EXISTING), nullptr, nullptr, &time);
    const auto texts = GetFileTimeTexts(path);
    ASSERT_TRUE(texts);
    EXPECT_EQ(texts->lastWrite, "2026-1-31 9:5:0");
}
