#include "spare/common/words.h"

#include <gtest/gtest.h>

TEST(Words, CharactersStayWhole)
{
    EXPECT_EQ(LeftChars("电影ab", 3), "电影a");
    EXPECT_EQ(LeftChars("é", 5), "é");
    EXPECT_EQ(LeftChars("ab", 0), "");
    EXPECT_EQ(LeftChars("a\xE7", 2), "a\xE7"); // the character was already incomplete
    EXPECT_EQ(FindFirstNonAscii("ab电"), 2);
    EXPECT_EQ(FindFirstNonAscii("ab"), -1);
}

TEST(Words, CharactersAreFiltered)
{
    EXPECT_TRUE(IsAllDigits("0129"));
    EXPECT_TRUE(IsAllDigits(""));
    EXPECT_FALSE(IsAllDigits("12a"));
    EXPECT_EQ(FilterLettersOrDigits("Tour 2, été 10", KeepLetters), "Tourt");
    EXPECT_EQ(FilterLettersOrDigits("Tour 2, été 10", KeepDigits), "210");
    EXPECT_EQ(SplitFiltered(" 10 px, --, 2o", ",", KeepDigits), (CStringArray{"10", "2"}));
}

TEST(Words, InitialsAndCapitals)
{
    EXPECT_EQ(GetWordInitials("Blue Sky. Tool"), "BST");
    EXPECT_EQ(GetWordInitials("Été  .Net"), "É");
    EXPECT_EQ(GetWordInitials("Single"), "Single");
    EXPECT_EQ(CapitaliseWords("hello  big world"), "Hello  Big World");
}
