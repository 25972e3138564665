#include "common/files/textfile.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "framework/file.h"
#include "spare/common/textfile.h"
#include "tests/support/folder.h"

TEST(TextFile, ReadsEveryKindOfText)
{
    const TestFolder folder;
    const CString path = folder.path + "\\текст.txt";
    const struct
    {
        CString bytes, text;
        bool utf16;
    } cases[] = {
        {"Übung 教程\r\n", "Übung 教程\r\n", false},
        {"\xEF\xBB\xBF"
         "marked",
         "marked", false},
        {{"\xFF\xFE\xDC\0b\0\x59\x65", 8}, "Üb教", true},
        {{"\xFE\xFF\0\xDC\0b\x65\x59", 8}, "Üb教", true},
        {{"\xFF\xFE"
          "a\0b",
          5},
         "a",
         true}, // the last character is incomplete
        {"\xFF\xFE", "", true},
        {"\xDC"
         "bung",
         "Übung", false}, // in the code page of Western European Windows
        {{"Übung\0\xFF\xFE", 9}, "Übung", false},
        {"", "", false},
    };
    for (const auto& test : cases) {
        ASSERT_TRUE(ReplaceWholeFile(path, test.bytes));
        EXPECT_EQ(ReadTextFile(path), test.text);
        bool utf16 = !test.utf16;
        EXPECT_EQ(ReadTextFileDetect(path, utf16), test.text);
        EXPECT_EQ(utf16, test.utf16) << test.text;
    }
    EXPECT_EQ(ReadTextFile(path + ".missing"), "");
}

// In many countries, people use an English Windows.
TEST(TextFile, ATextInAnotherScriptIsInTheUsersLanguage)
{
    const struct
    {
        CString text;
        unsigned system, user, expected;
    } cases[] = {
        {"\xE3\xC7 \xE5\xD0\xC7 <i>", 1252, 1256, 1256}, // Arabic
        {"<b>\xB0\xA1\xB3\xAA</b>", 1252, 949, 949},     // Korean
        {"L'\xE9t\xE9 \xE0 No\xEBl", 1252, 1256, 1252},
        {"\x93I don\x92t know\x85\x94", 1252, 936, 1252},
        {"\xCF\xF0\xE8\xE2\xE5\xF2", 1251, 1252, 1251},
        {"\xE3\xC7", 1252, 0, 1252}, // a language without a code page
    };
    for (const auto& [text, system, user, expected] : cases)
        EXPECT_EQ(CodePageOfText(text, system, user), expected) << text;
}

TEST(TextFile, FollowsAGrowingText)
{
    const TestFolder folder;
    const CString path = folder.path + "\\console.dat";
    EXPECT_TRUE(WriteTextToFile(path, "a much longer old text"));
    EXPECT_TRUE(WriteTextToFile(path, "frame=1\n"));
    EXPECT_TRUE(AppendTextToFile(path, "frame=2\n"));
    EXPECT_EQ(ReadTextFile(path), "frame=1\nframe=2\n");
    EXPECT_EQ(ReadTextFileFrom(path, 8), "frame=2\n");
    EXPECT_EQ(ReadTextFileFrom(path, -34), "frame=1\nframe=2\n");
    EXPECT_EQ(ReadTextFileFrom(path, 100), "");
    EXPECT_EQ(ReadTextFileRange(path, 6, 3), "1\nf");
    EXPECT_EQ(ReadTextFileRange(path, 14, 30), "2\n");
    EXPECT_EQ(ReadTextFileFrom(path + ".missing", 0), "");
}

TEST(TextFile, TablesHaveRowsOfTheSameFields)
{
    const TestFolder folder;
    const CString path = folder.path + "\\effect.dat";
    ASSERT_TRUE(ReplaceWholeFile(path, "//Name\tFile\r\n\r\nWave\twave.dat\r\n  滤镜\t x y \t9 \r\nalone"));
    const std::vector<CStringArray> table{{"Wave", "wave.dat"}, {"滤镜", "x y", "9"}, {"alone", ""}};
    EXPECT_EQ(ReadCommentedListFile(path, 2), table);
    EXPECT_TRUE(ReadCommentedListFile(path + ".missing", 2).empty());
    EXPECT_EQ(ReadTextFileToArray(path, "\r\n").size(), 5u);
    EXPECT_EQ(CountTextFileLines(path), 5);
}

TEST(TextFile, FindsAndChangesParts)
{
    const TestFolder folder;
    const CString path = folder.path + "\\list.txt";
    const CString text = "end\r\n[One]\r\na\r\nb\r\nend\r\n";
    ASSERT_TRUE(ReplaceWholeFile(path, text));
    EXPECT_EQ(ReadTextSectionToArray(path, "[One]", "end"), (CStringArray{"", "a", "b", ""}));
    EXPECT_EQ(ReadTextSectionToArray(path, "[One]\r\n", ""), (CStringArray{"a", "b", "end", ""}));
    EXPECT_EQ(ReadTextSectionToArray(path, "[Two]", "end"), CStringArray());

    EXPECT_EQ(FindTextInFile(path, "[one]"), -1);
    EXPECT_EQ(FindTextInFile(path, "[one]", false), 5);
    EXPECT_TRUE(InsertTextInFile(path, "b\r\n", "Übung\r\n", false));
    EXPECT_TRUE(InsertTextInFile(path, "b\r\n", "c\r\n", true));
    EXPECT_EQ(ReadTextSectionToArray(path, "[One]\r\n", "\r\nend"), (CStringArray{"a", "Übung", "b", "c"}));
    EXPECT_EQ(FindTextInFile(path, "B\r\nC", false), 23);
    EXPECT_FALSE(InsertTextInFile(path, "missing", "x", true));

    ASSERT_TRUE(ReplaceWholeFile(path, "aaa b aa"));
    EXPECT_TRUE(ReplaceTextInFile(path, "aa", "aaa"));
    EXPECT_EQ(ReadTextFile(path), "aaaa b aaa");
    EXPECT_TRUE(ReplaceTextInFile(path, "", "x"));
    EXPECT_EQ(ReadTextFile(path), "aaaa b aaa");

    EXPECT_TRUE(ReplaceTextInFile(path + ".missing", "a", "b"));
    EXPECT_EQ(ReadWholeFile(path + ".missing"), "");
    EXPECT_TRUE(InsertTextInFile(path + ".new", "", "text", false));
    EXPECT_EQ(ReadWholeFile(path + ".new"), "text");
    {
        const CHandle unreadable = OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_DELETE, OPEN_EXISTING);
        EXPECT_FALSE(ReplaceTextInFile(path, "a", "b"));
        EXPECT_FALSE(InsertTextInFile(path, "", "text", false));
    }
    EXPECT_EQ(ReadTextFile(path), "aaaa b aaa");
}
