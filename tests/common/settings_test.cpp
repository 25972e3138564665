#include "common/files/settings.h"

#include <gtest/gtest.h>
#include <cstdlib>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "spare/common/fileaccess.h"
#include "tests/support/folder.h"
#include "tests/support/otherprogram.h"

TEST(Settings, AnyLanguageAndLength)
{
    const TestFolder folder;
    const CString path = folder.path + "\\Настройки 设置.dat";
    EXPECT_EQ(ReadProfileString(path, "Base", "folder"), "");
    EXPECT_FALSE(FileExists(path));

    const CString deep = "D:\\教程\\" + CString(400, 'x');
    EXPECT_TRUE(WriteProfileString(path, "Base", "folder", deep));
    EXPECT_TRUE(WriteProfileInt(path, "Base", "height", -15));
    EXPECT_EQ(ReadProfileString(path, "base", "Folder"), deep);
    EXPECT_EQ(ReadProfileInt(path, "Base", "height"), -15);
    EXPECT_TRUE(ReadProfileBool(path, "Base", "height"));
    EXPECT_EQ(ReadProfileInt(path, "Base", "folder"), 0);
    EXPECT_FALSE(ReadProfileBool(path, "Base", "missing"));
}

TEST(Settings, ReadsWhatAnEditorSaved)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    const std::wstring text = L"\xFEFF[Base]\r\nname=Übung 教程\r\n";
    ASSERT_TRUE(ReplaceWholeFile(path, {reinterpret_cast<const char*>(text.data()), text.size() * 2}));
    EXPECT_EQ(ReadProfileString(path, "Base", "name"), "Übung 教程");
    EXPECT_TRUE(WriteProfileInt(path, "Base", "number", 1));
    EXPECT_EQ(ReadWholeFile(path), "[Base]\r\nname=Übung 教程\r\nnumber=1\r\n");
    ASSERT_TRUE(ReplaceWholeFile(path, "\xEF\xBB\xBF" + *ReadWholeFile(path)));
    EXPECT_EQ(ReadProfileString(path, "Base", "name"), "Übung 教程");
}

TEST(Settings, FailedWriteKeepsTheOldFile)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    ASSERT_TRUE(WriteProfileInt(path, "Base", "number", 1));
    const auto old = ReadWholeFile(path);
    {
        const CHandle unreadable = OpenFileHandle(path, GENERIC_READ, 0, OPEN_EXISTING);
        EXPECT_FALSE(WriteProfileInt(path, "Base", "number", 2));
    }
    EXPECT_EQ(ReadWholeFile(path), old);
    SetFileAttributesW(Wide(path).c_str(), FILE_ATTRIBUTE_READONLY);
    EXPECT_FALSE(WriteProfileInt(path, "Base", "number", 2));
    SetFileAttributesW(Wide(path).c_str(), FILE_ATTRIBUTE_NORMAL);
    EXPECT_EQ(ReadWholeFile(path), old);
    EXPECT_FALSE(WriteProfileInt(folder.path + "\\missing\\settings.dat", "Base", "number", 2));
    EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"settings.dat"});
}

TEST(Settings, AreReadWhenAnotherProgramReleasesThem)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    ASSERT_TRUE(WriteProfileInt(path, "Base", "number", 1));
    const OtherProgram backup = OtherProgram::Holding(path, Sharing::Nothing, 300);
    EXPECT_EQ(ReadProfileInt(path, "Base", "number"), 1);
}

// The next two tests start this program again, and that process runs only this test.
TEST(Settings, DISABLED_OtherProgram)
{
    for (int i = 0; i < std::atoi(std::getenv("SETTINGS_VALUES")); ++i)
        ASSERT_TRUE(WriteProfileInt(std::getenv("SETTINGS_FILE"), "Other", Format("key%d", i), i));
}

static CHandle StartOtherProgram(const CString& path, int values)
{
    SetEnvironmentVariableW(L"SETTINGS_FILE", Wide(path).c_str());
    SetEnvironmentVariableW(L"SETTINGS_VALUES", Wide(Format("%d", values)).c_str());
    std::wstring command = Wide("\"" + GetModuleFolder() + "\\" + GetModuleTitle() +
                                ".exe\" --gtest_brief=1 --gtest_output= --gtest_also_run_disabled_tests "
                                "--gtest_filter=Settings.DISABLED_OtherProgram");
    STARTUPINFOW start{sizeof start};
    PROCESS_INFORMATION process{};
    CreateProcessW(nullptr, command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &start, &process);
    CloseHandle(process.hThread);
    return CHandle(process.hProcess);
}

TEST(Settings, TwoProgramsWriteAndAThirdReads)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    ASSERT_TRUE(WriteProfileString(path, "Base", "name", "kept"));
    const CHandle other = StartOtherProgram(path, 100);
    int torn = 0;
    CThread reader([&](std::stop_token stop) {
        while (!stop.stop_requested()) torn += ReadProfileString(path, "Base", "name") != "kept";
    });
    while (ReadProfileString(path, "Other", "key0").empty() && WaitForSingleObject(other, 5)) {
    }
    for (int i = 0; i < 100; ++i) EXPECT_TRUE(WriteProfileInt(path, "Own", Format("key%d", i), i));
    EXPECT_EQ(WaitForSingleObject(other, 30000), WAIT_OBJECT_0);
    reader.RequestStop();
    reader.Join();
    EXPECT_EQ(torn, 0);
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(ReadProfileString(path, "Own", Format("key%d", i)), Format("%d", i));
        EXPECT_EQ(ReadProfileString(path, "Other", Format("key%d", i)), Format("%d", i));
    }
}

TEST(Settings, KilledProgramLeavesACompleteFile)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    for (int round = 0; round < 3; ++round) {
        ASSERT_TRUE(WriteProfileString(path, "Base", "name", CString(100000, 'x')));
        ASSERT_TRUE(WriteProfileInt(path, "End", "last", round + 1));
        ASSERT_TRUE(WriteProfileString(path, "Other", "key0", ""));
        const CHandle other = StartOtherProgram(path, 100000);
        while (ReadProfileString(path, "Other", "key0").empty() && WaitForSingleObject(other, 5)) {
        }
        Sleep(7 * round);
        TerminateProcess(other, 0);
        WaitForSingleObject(other, INFINITE);
        EXPECT_EQ(ReadProfileString(path, "Base", "name"), CString(100000, 'x'));
        EXPECT_EQ(ReadProfileInt(path, "End", "last"), round + 1);
        EXPECT_TRUE(WriteProfileInt(path, "End", "last", 0)); // the killed program has released the lock
    }
}
