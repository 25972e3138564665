/*
 * Checks that digits, signs and separators of many scripts become plain ASCII ones and that other
 * text stays.
 */
#include "framework/typednumber.h"

#include <gtest/gtest.h>

TEST(TypedNumber, IsReadInAnyLanguage)
{
    for (const char* typed : {"0.5", "0,5", "０．５", "０，５", "٠٫٥", "۰٫۵", "๐.๕", "०.५"})
        EXPECT_EQ(PlainNumber(typed), "0.5") << typed;
    EXPECT_EQ(PlainNumber("－１２：３０ x"), "-12:30 x");
    // The first two bytes of a three-byte character must come back unchanged, without a read past
    // the end.
    EXPECT_EQ(PlainNumber("\xEF\xBC"), "\xEF\xBC") << "is cut";
}
