#include "spare/common/pinyin.h"

#include <gtest/gtest.h>

#include "common/text/textcase.h"

TEST(Pinyin, CharactersAreConvertedToSyllables)
{
    const struct
    {
        const char *character, *syllable;
    } cases[] = {
        {"啊", "a"},   {"阿", "a"},    {"埃", "ai"},     {"光", "guang"}, {"女", "nv"},
        {"略", "lue"}, {"影", "ying"}, {"双", "shuang"}, {"座", "zuo"},   {"鑫", ""},
        {"。", ""},    {"a", ""},      {"é", ""},        {"", ""},        {"😀", ""},
    };
    for (const auto& test : cases)
        EXPECT_EQ(GetPinyinSyllable(test.character), test.syllable) << test.character;
    EXPECT_EQ(GetPinyinSyllable("光", true), "Guang");
    EXPECT_EQ(ToPinyinText("A电影é", "-"), "A-Dian-Ying--");
}

TEST(Pinyin, NamesAreShortened)
{
    EXPECT_EQ(MakeNameAbbreviation("My Film 电影"), "MFdy");
    EXPECT_EQ(MakeNameAbbreviation("中华人民共和国"), "zhrm");
    EXPECT_EQ(MakeNameAbbreviation("Blue Sky"), "BS");
    EXPECT_EQ(MakeNameAbbreviation("Été Bleu"), "ÉB");
}

TEST(Pinyin, KindsOfCharacters)
{
    EXPECT_EQ(GetCharKind("a电"), 0);
    EXPECT_EQ(GetCharKind("Ａ"), 1);
    EXPECT_EQ(GetCharKind("电a"), 2);
    EXPECT_EQ(GetCharKind(""), 0);
}

TEST(TextCase, IsIgnoredInEveryLanguage)
{
    const CStringArray names{"Übung eins", "übung", "ÜBUNG"};
    EXPECT_EQ(FindStringInArrayEx(names, "ÜBUNG", true), 1);
    EXPECT_EQ(FindStringInArrayEx(names, "BUNG", false), 0);
    EXPECT_EQ(FindStringInArrayEx(names, "bung", true), -1);
    EXPECT_EQ(FindIgnoringCase("Die Übung", "üb"), 4);
}
