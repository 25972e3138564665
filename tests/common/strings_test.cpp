#include "common/text/strings.h"
#include "spare/common/strings.h"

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

TEST(Strings, OtherFunctionsForSplittingTreatEmptyPiecesDifferently)
{
    EXPECT_EQ(SplitStringToList("a,,b,", ",", 0, "-"), (CStringArray{"a", "-", "b"}));
    EXPECT_EQ(SplitStringToList(",", ",", 0, "-"), CStringArray{"-"});
    EXPECT_EQ(SplitStringToList("a,b,", ",", 3), (CStringArray{"a", "b"}));
    EXPECT_EQ(SplitAnyOfToList("a;b,,c", ";,", false, "-"), (CStringArray{"a", "b", "-", "c"}));
    EXPECT_EQ(SplitAnyOfToList("a;b,,c", ";,", true), (CStringArray{"a", "b", "c"}));
    EXPECT_EQ(SplitAnyOfToList("", ";,", false, "-"), CStringArray{"-"});
    EXPECT_EQ(SplitAnyOfToList("a", "", false), CStringArray{});
}

TEST(Strings, PositionsInATextAreFound)
{
    EXPECT_EQ(FindFrom("abcabc", "bc", 2), 4);
    EXPECT_EQ(FindFrom("abcabc", "bc", 5), -1);
    EXPECT_EQ(FindFrom("abcabc", "c", 6), -1);
    EXPECT_EQ(FindFrom("abcabc", "a", -1), -1);
    const struct
    {
        const char* pattern;
        int start, end;
    } cases[] = {{"cab", 2, -1}, {"cat", 2, 4}, {"bcd", 4, 6}, {"", 1, -1}, {"a", 9, 6}};
    for (const auto& test : cases) {
        int position = test.start;
        EXPECT_EQ(CompareAt("abcabc", test.pattern, position) == 0, test.end == -1) << test.pattern;
        EXPECT_EQ(position, test.end) << test.pattern;
    }
    CString text = "old name";
    ReplacePrefix(text, "newer", 3);
    EXPECT_EQ(text, "newer name");
}

TEST(Strings, HexDigitsAreConvertedToBytes)
{
    EXPECT_EQ(HexEncode("\x0F\xA0"), "0FA0");
    EXPECT_EQ(HexDecode("0fA0"), "\x0F\xA0");
    EXPECT_EQ(HexDecode(""), "");
    for (const char* wrong : {"0G", "G0", "0", "-1", " 1", "0x"})
        EXPECT_EQ(HexDecode(wrong), std::nullopt) << wrong;
}
