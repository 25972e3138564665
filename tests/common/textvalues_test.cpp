#include "common/text/textvalues.h"
#include "spare/common/textvalues.h"

#include <gtest/gtest.h>

#include <cstring>

TEST(TextValues, FontIsReadFromItsText)
{
    LOGFONTW font{};
    font.lfHeight = -16;
    font.lfWeight = 400;
    wcscpy(font.lfFaceName, L"Arial");
    EXPECT_EQ(FormatLogFont(font), "-16,0,0,0,400,0,0,0,0,0,0,0,0,Arial");

    font = {-21, 3, 900, -5, 700, 1, 1, 1, 134, 3, 2, 5, 49, L"微软雅黑"};
    LOGFONTW read;
    std::memset(&read, 0xCC, sizeof read);
    ParseLogFont(" " + FormatLogFont(font) + " \r\n", read);
    EXPECT_EQ(std::memcmp(&read, &font, sizeof font), 0) << FormatLogFont(read);

    for (const char* incomplete : {"", "-16,0,0,0,400", "-16,0,0,0,400,0,0,0,0,0,0,0,0"}) {
        ParseLogFont(incomplete, read);
        EXPECT_EQ(std::memcmp(&read, &font, sizeof font), 0) << incomplete;
    }
    ParseLogFont("1,0,0,0,400,0,0,0,0,0,0,0,0,A name that is longer than any font may have", read);
    EXPECT_EQ(std::wcslen(read.lfFaceName), 31u);
    EXPECT_EQ(FormatLogFont(LOGFONTW{}), "");
}

TEST(TextValues, RectangleIsScaledToItsTarget)
{
    const CRect target(0, 0, 500, 400);
    EXPECT_EQ(ParseScaledRect("100, 50, 200.7, 100", ",", {1000, 1000}, target), CRect(50, 20, 150, 60));
    EXPECT_EQ(ParseScaledRect("100,50,200,100", ",", {1000, 1000}, target.Moved(10, 20)),
              CRect(60, 40, 160, 80));
    EXPECT_EQ(ParseScaledRect("100,50,200", ",", {1000, 1000}, target), std::nullopt);
    EXPECT_EQ(ParseScaledRect("100,50,200,100", ",", {0, 1000}, target), std::nullopt);
}

TEST(TextValues, PairsNeedTwoNumbers)
{
    using Pairs = std::vector<std::pair<int, int>>;
    for (const char* text : {"1,2,3,4", "1,2,3,4,", "1, 2.9,,3 ,4,5"})
        EXPECT_EQ(ParseIntPairs(text, ",", 10, 20), (Pairs{{11, 22}, {13, 24}})) << text;
    EXPECT_EQ(ParseIntPairs("7", ","), Pairs{});
}
