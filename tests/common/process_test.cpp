#include "common/system/process.h"

#include "common/system/waiting.h"
#include "framework/file.h"
#include "spare/common/process.h"
#include "tests/common/startedprogram.h"
#include "tests/support/waiting.h"

namespace {

DWORD ExitCode(HANDLE process)
{
    DWORD code = 99;
    EXPECT_TRUE(WaitForHandleWithMessages(process, 20'000));
    GetExitCodeProcess(process, &code);
    return code;
}

CString Lines(const CStringArray& texts)
{
    CString lines;
    for (const CString& text : texts) lines += text + "\n";
    return lines;
}

TEST(Process, ArgumentsArriveUnchanged)
{
    const StartedProgram program("two words & more.exe");
    const CString output = program.folder.path + "\\output.txt";
    const CStringArray texts{"plain",        "two words",      "",         "a\"b",      "\"",
                             "C:\\folder\\", "a b\\\\",        "a\\\"b c", "x & y | z", "%PATH% ^ <>",
                             "电影 été.mp4", "-option=\"a b\""};
    CStringArray arguments{"write", output};
    arguments.insert(arguments.end(), texts.begin(), texts.end());
    for (const auto& start : {RunCommandLine, LaunchProgram}) {
        EXPECT_EQ(ExitCode(start(program.path, arguments, false)), 0u);
        EXPECT_EQ(ReadWholeFile(output), Lines(texts));
        DeleteFileW(Wide(output).c_str());
    }
    EXPECT_FALSE(LaunchProgram(program.path, {"write", output, CString("a\0b", 3)}, false));
    EXPECT_FALSE(WaitForFileSize(output, 0, 500));
    EXPECT_FALSE(RunCommandLine(program.folder.path + "\\missing.exe"));
    EXPECT_FALSE(RunCommandLine(""));
}

// Some characters have a special meaning in batch files. A file name must not start another command with
// them.
TEST(Process, BatchFileGetsArgumentsWithoutRunningThem)
{
    const TestFolder folder;
    const CString batch = folder.path + "\\a & b (1).bat", output = folder.path + "\\output.txt";
    ASSERT_TRUE(ReplaceWholeFile(batch, "@echo %1 %2>\"" + output + "\"\r\n@exit 5\r\n"));
    const CString injection = "x&echo owned>" + folder.path + "\\owned.txt";
    for (const auto& start : {RunCommandLine, LaunchProgram}) {
        EXPECT_EQ(ExitCode(start(batch, {"two words", injection}, false)), 5u);
        EXPECT_EQ(ReadWholeFile(output), "\"two words\" \"" + injection + "\"\r\n");
        const CString cut = "&" + injection.substr(1) + " &" + '\0';
        for (const CString& refused : {"a\"" + injection, CString("%PATH%"), CString("a\r\nb"), cut})
            for (const char* end : {"", ". "}) EXPECT_FALSE(start(batch + end, {refused}, false)) << refused;
    }
    EXPECT_FALSE(ReadWholeFile(folder.path + "\\owned.txt"));
}

TEST(Process, FilmThatIsAProgramDoesNotRun)
{
    const StartedProgram film("film.avi");
    const CString output = film.folder.path + "\\output.txt";
    EXPECT_FALSE(LaunchProgram(film.path, {"write", output}, false));
    EXPECT_FALSE(LaunchProgram(film.path, {}, false));
    EXPECT_FALSE(WaitForFileSize(output, 0, 500));
}

TEST(Process, IsFoundAndEndedByItsName)
{
    const StartedProgram program("Sleeper One.exe");
    EXPECT_EQ(FindProcessIdByName("Sleeper One.exe"), 0u);
    EXPECT_TRUE(WaitForProcessExit("Sleeper One.exe", 0));

    const CHandle first = RunCommandLine(program.path, {"sleep", "20000"});
    ASSERT_TRUE(first);
    EXPECT_EQ(FindProcessIdByName("SLEEPER one.EXE"), GetProcessId(first));
    EXPECT_FALSE(IsProcessRunning("One.exe"));
    EXPECT_FALSE(IsAnotherInstanceRunning("Sleeper One.exe"));
    const CHandle second = RunCommandLine(program.path, {"sleep", "20000"});
    EXPECT_TRUE(IsAnotherInstanceRunning("Sleeper One.exe"));

    EXPECT_FALSE(WaitForProcessExit("Sleeper One.exe", 100));
    EXPECT_TRUE(TerminateProcessById(GetProcessId(first)));
    EXPECT_EQ(WaitForSingleObject(first, 5000), WAIT_OBJECT_0);
    EXPECT_EQ(FindProcessIdByName("Sleeper One.exe"), GetProcessId(second));
    const CHandle third = RunCommandLine(program.path, {"sleep", "20000"});
    KillProcessesByName("sleeper one.exe");
    EXPECT_TRUE(WaitForProcessExit("Sleeper One.exe", 5000));
    EXPECT_EQ(WaitForSingleObject(second, 0), WAIT_OBJECT_0);
    EXPECT_EQ(WaitForSingleObject(third, 0), WAIT_OBJECT_0);
    EXPECT_FALSE(TerminateProcessById(0));
}

TEST(Process, HungWindowIsRecognised)
{
    const StartedProgram program("hanging.exe");
    const CHandle hanging = RunCommandLine(program.path, {"hang", "Nobody answers 电影"});
    ASSERT_TRUE(WaitUntil([] { return FindWindowW(nullptr, L"Nobody answers 电影") != nullptr; }));
    EXPECT_EQ(FindHungWindowProcess("Nobody answers 电影", 200), GetProcessId(hanging));
    TerminateProcess(hanging, 0);

    const HWND own =
        CreateWindowW(L"STATIC", L"I answer", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    EXPECT_EQ(FindHungWindowProcess("I answer", 5000), 0u);
    DestroyWindow(own);
    EXPECT_EQ(FindHungWindowProcess("No such window", 200), 0u);
}

TEST(Process, LoadedModuleHasAPath)
{
    EXPECT_TRUE(GetLoadedModulePath("kernel32").ends_with("kernel32.dll"));
    EXPECT_EQ(GetLoadedModulePath("not-loaded.dll"), "");
}

} // namespace
