#include "spare/common/exeicon.h"

#include "framework/file.h"
#include "tests/common/startedprogram.h"

namespace {

CString ResourceBytes(const CString& program, const wchar_t* type)
{
    const HMODULE module = LoadLibraryExW(Wide(program).c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE);
    const HRSRC resource = FindResourceExW(module, type, MAKEINTRESOURCEW(1), 0);
    const char* const data = static_cast<const char*>(LockResource(LoadResource(module, resource)));
    const CString bytes = data ? CString(data, SizeofResource(module, resource)) : "missing";
    FreeLibrary(module);
    return bytes;
}

TEST(ExeIcon, FirstPictureOfTheFileIsTheIcon)
{
    const StartedProgram program("program.exe");
    const CString iconFile = program.folder.path + "\\two.ico";
    const CString directory("\0\0\1\0\2\0", 6), description("\x10\x20\0\0\1\0\x20\0\5\0\0\0", 12);
    const CString icon =
        directory + description + CString("\x26\0\0\0", 4) + CString(16, '\7') + "first second";
    ASSERT_TRUE(ReplaceWholeFile(iconFile, icon));
    ASSERT_TRUE(ReplaceExeIcon(program.path, iconFile));
    EXPECT_EQ(ResourceBytes(program.path, RT_ICON), "first");
    EXPECT_EQ(ResourceBytes(program.path, RT_GROUP_ICON),
              CString("\0\0\1\0\1\0", 6) + description + CString("\1\0", 2));

    const CString before = *ReadWholeFile(program.path);
    for (const size_t length : {0, 21, 40}) {
        ASSERT_TRUE(ReplaceWholeFile(iconFile, icon.substr(0, length)));
        EXPECT_FALSE(ReplaceExeIcon(program.path, iconFile)) << length;
    }
    EXPECT_TRUE(ReadWholeFile(program.path) == before);
    ASSERT_TRUE(ReplaceWholeFile(iconFile, icon));
    EXPECT_FALSE(ReplaceExeIcon(program.folder.path + "\\missing.exe", iconFile));
}

} // namespace
