#include "common/strings.h"

#include <gtest/gtest.h>

TEST(Strings, SplitStringKeepsEmptyPieces)
{
    const struct
    {
        const char *text, *delimiter;
        int maximum;
        CStringArray pieces;
    } cases[] = {
        {"a,b,c", ",", 0, {"a", "b", "c"}},
        {"a,,b", ",", 0, {"a", "-", "b"}},
        {",a", ",", 0, {"-", "a"}},
        {"a,", ",", 0, {"a", "-"}},
        {"a", ",", 0, {"a"}},
        {"", ",", 0, {}},
        {"a", "", 0, {}},
        {"640 x 480", " x ", 0, {"640", "480"}},
        {"第一行\r\n第二行\r\n", "\r\n", 0, {"第一行", "第二行", "-"}},
        {"a,b,c", ",", 1, {"a,b,c"}},
        {"a,b,c", ",", 2, {"a"}},
        {"a,b,c", ",", 3, {"a", "b"}},
    };
    for (const auto& test : cases)
        EXPECT_EQ(SplitString(test.text, test.delimiter, test.maximum, "-"), test.pieces)
            << test.text << " maximum " << test.maximum;
}

TEST(Strings, ArraySearchesGiveTheFirstEqualElement)
{
    const CStringArray names{"wave", "Fade", "fade", "fade"};
    EXPECT_EQ(FindStringInArray(names, "fade"), 2);
    EXPECT_EQ(FindStringInArray(names, "fad"), -1);
    EXPECT_EQ(FindIntInArray(std::vector{4, 5, 5}, 5), 1);
    EXPECT_EQ(FindIntInArray({}, 5), -1);
    const std::vector<const CString*> pointers{&names[0], &names[2]};
    EXPECT_EQ(FindPointerInArray(pointers, &names[2]), 1);
    EXPECT_EQ(FindPointerInArray(pointers, &names[3]), -1);
}
