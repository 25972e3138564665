/*
 * Checks that cutting text never splits a UTF-8 character and that formatting has no length limit.
 */
#include "framework/text.h"

#include <gtest/gtest.h>

TEST(Text, IsCutAtWholeCharacters)
{
    // Each of these characters takes three bytes, so five bytes hold only the first.
    EXPECT_EQ(WholeCharacters("录制", 5), "录");
    EXPECT_EQ(WholeCharacters("录制", 6), "录制");
    EXPECT_EQ(WholeCharacters("é", 1), "");
    EXPECT_EQ(WholeCharacters("abc", 2), "ab");
}

TEST(Text, FormatsAnyLength)
{
    EXPECT_EQ(Format("%d%%", 40), "40%");
    EXPECT_EQ(Format("%s", CString(100'000, 'x').c_str()).size(), 100'000u);
}
