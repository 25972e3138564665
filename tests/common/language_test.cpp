#include "spare/common/language.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "tests/support/folder.h"

TEST(Language, ReplacesTextsAndDataFiles)
{
    constexpr int Text = 31000;
    const TestFolder folder;
    const CString& product = folder.path;
    for (const char* name : {"\\Lang", "\\lang01", "\\lang02"})
        CreateDirectoryW(Wide(product + name).c_str(), nullptr);
    EXPECT_TRUE(
        ReplaceWholeFile(product + "\\Lang\\ger.dat", *ReadWholeFile(GetModuleFolder() + "\\language.dll")));
    EXPECT_TRUE(ReplaceWholeFile(product + "\\Lang\\cht.dat", "no library"));
    EXPECT_TRUE(ReplaceWholeFile(product + "\\lang01\\ger.dat", "Deutsch"));
    for (const char* name : {"\\datamanfunc.dat", "\\Imgftinit.dat"})
        EXPECT_TRUE(ReplaceWholeFile(product + name, "English"));

    CString code = "..\\Lang\\ger";
    EXPECT_FALSE(SwitchLanguage(product, true, 9, code));
    EXPECT_FALSE(SwitchLanguage(product, true, 7, code));
    EXPECT_EQ(code + LoadText(Text), "cht");

    const HMODULE first = SwitchLanguage(product, false, 2, code);
    EXPECT_EQ(LoadText(Text), "Schließen");
    EXPECT_EQ(ReadWholeFile(product + "\\datamanfunc.dat"), "English");

    const HMODULE second = SwitchLanguage(product, true, -1, code);
    EXPECT_EQ(ReadWholeFile(product + "\\datamanfunc.dat"), "Deutsch");
    EXPECT_EQ(ReadWholeFile(product + "\\Imgftinit.dat"), "English");
    SetLanguageModule(nullptr);
    for (const HMODULE library : {first, second}) EXPECT_TRUE(FreeLibrary(library));
}
