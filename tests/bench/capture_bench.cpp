// Compares capturing and comparing pictures of the screen with the system calls that they need at least.
#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>

#include "common/drawing/bitmap.h"
#include "common/drawing/capture.h"
#include "framework/dc.h"
#include "spare/common/bitmaps.h"
#include "tests/bench/timing.h"

namespace {

// Returns the ratio of the medians of many alternating runs, so that other programs don't influence it.
double Ratio(const char* what, const std::function<void()>& ours, const std::function<void()>& bare)
{
    std::vector<double> ourTimes, bareTimes;
    for (int run = 0; run < 101; ++run) {
        bareTimes.push_back(1000 * SecondsOf(bare));
        ourTimes.push_back(1000 * SecondsOf(ours));
    }
    std::ranges::sort(ourTimes);
    std::ranges::sort(bareTimes);
    printf("%s: %.2f ms, %.2f ms, ratio %.2f\n", what, ourTimes[50], bareTimes[50],
           ourTimes[50] / bareTimes[50]);
    return ourTimes[50] / bareTimes[50];
}

const CRect area(0, 0, 1920, 1080);

TEST(CaptureBench, TakesNoLongerThanTheCopy)
{
    const CClientDC screen(nullptr);
    const auto copyTo = [&](HDC target) {
        EXPECT_TRUE(BitBlt(target, 0, 0, area.Width(), area.Height(), screen, 0, 0, SRCCOPY));
    };
    const auto ours = [] { EXPECT_TRUE(CaptureScreenRect(area)); };
    const CMemoryDC old(screen, area.Size());
    Ratio("CaptureScreenRect and BitBlt over an old picture", ours, [&] { copyTo(old); });
    const double ratio = Ratio("CaptureScreenRect and BitBlt to a new one", ours,
                               [&] { copyTo(CMemoryDC(screen, area.Size())); });
    EXPECT_LT(ratio, 1.3);
}

TEST(CaptureBench, ComparesAsFastAsMemory)
{
    const CBitmap first = CaptureScreenRect(area), second = CaptureScreenRect(area);
    std::vector<char> firstBytes(4 * area.Width() * area.Height()), secondBytes = firstBytes;
    const LONG size = LONG(firstBytes.size());
    const auto compare = [&] { EXPECT_EQ(std::memcmp(firstBytes.data(), secondBytes.data(), size), 0); };
    const auto ours = [&] { EXPECT_FALSE(BitmapsDiffer(first, second)); };
    Ratio("BitmapsDiffer and memcmp alone", ours, compare);
    // Windows only returns the pixels of a bitmap as a copy.
    const double ratio = Ratio("BitmapsDiffer and memcmp of the pixels", ours, [&] {
        EXPECT_EQ(GetBitmapBits(first, size, firstBytes.data()), size);
        EXPECT_EQ(GetBitmapBits(second, size, secondBytes.data()), size);
        compare();
    });
    EXPECT_LT(ratio, 1.5);
}

} // namespace
