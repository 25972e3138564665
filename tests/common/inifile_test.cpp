#include "common/files/inifile.h"

#include <gtest/gtest.h>

TEST(IniFile, EveryValueIsReadUnchanged)
{
    const CString values[] = {"",
                              "plain",
                              "教程 — Übung данные",
                              "  blanks  ",
                              "\"quoted\"",
                              "'",
                              "a=b;c",
                              "[Sound]\r\nvolume=0",
                              "\r\n",
                              "C:\\new\\table",
                              CString(3000, 'x')};
    CString text = "; made by hand\r\n\r\n[Base]\r\nfirst=1\r\n\r\n[Sound]\r\nvolume=7\r\n";
    for (const CString& value : values) {
        text = SetIniValue(text, "base", "Name", value);
        text = SetIniValue(text, "New", "name", value);
        EXPECT_EQ(GetIniValue(text, "Base", "name"), value);
        EXPECT_EQ(GetIniValue(text, "new", "NAME"), value);
        EXPECT_EQ(GetIniValue(text, "Base", "first"), "1");
        EXPECT_EQ(GetIniValue(text, "Sound", "volume"), "7");
    }
    EXPECT_EQ(SetIniValue(SetIniValue(text, "Base", "name", "x"), "New", "name", "y"),
              "; made by hand\r\n\r\n[Base]\r\nfirst=1\r\nname=x\r\n\r\n[Sound]\r\nvolume=7\r\n"
              "[New]\r\nname=y\r\n");
}

TEST(IniFile, ReadsFilesThatWereEditedByHand)
{
    const CString text = "stray=0\n[ Base ]\n ;key=1\n  key = two words \nquoted=' x '\nempty=\nkey=second\n"
                         "[Other]\nonly=here\n[Base]\nlate=1\n[unclosed\nlast=9";
    const struct
    {
        const char *section, *key, *value;
    } cases[] = {{"Base", "key", "two words"}, {"Base", "quoted", " x "}, {"Base", "empty", ""},
                 {"Base", "only", ""},         {"Base", "stray", ""},     {"Other", "only", "here"},
                 {"unclosed", "last", "9"},    {"Missing", "key", ""}};
    for (const auto& [section, key, value] : cases) EXPECT_EQ(GetIniValue(text, section, key), value) << key;
    EXPECT_EQ(GetIniValue(SetIniValue(text, "unclosed", "last", "10"), "unclosed", "last"), "10");
    EXPECT_EQ(GetIniValue(SetIniValue("[A]", "A", "k", "v"), "A", "k"), "v");
    EXPECT_EQ(GetIniValue(SetIniValue("", "A", "k", "v"), "A", "k"), "v");
}
