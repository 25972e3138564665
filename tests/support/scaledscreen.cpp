/*
 * Runs some tests of this program in a second process, while the registry holds a LogPixels value
 * of 144 for the user, which is 150% of 96. RunOnScaledScreen writes the value, starts the program
 * with a filter, waits for it and expects the exit code 0. An environment variable, inherited by
 * the second process, tells IsOnScaledScreen where it runs.
 */
#include "tests/support/scaledscreen.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <shlwapi.h>

#include "common/text/strings.h"
#include "framework/handles.h"
#include "framework/wide.h"
#include "tests/support/activity.h"

namespace {

constexpr DWORD Dpi = 144;
constexpr wchar_t Desktop[] = L"Control Panel\\Desktop", Value[] = L"LogPixels", Second[] = L"SCALED_SCREEN";

} // namespace

bool IsOnScaledScreen()
{
    // Without a buffer, the call returns the size that the value needs with its terminating null,
    // so 0 means that the variable isn't set.
    return GetEnvironmentVariableW(Second, nullptr, 0) != 0;
}

// A renamed test would otherwise disappear from the list.
static bool MatchesATest(const CString& pattern)
{
    const testing::UnitTest& all = *testing::UnitTest::GetInstance();
    for (int i = 0; i < all.total_test_suite_count(); ++i) {
        const testing::TestSuite& suite = *all.GetTestSuite(i);
        for (int test = 0; test < suite.total_test_count(); ++test) {
            const CString name = CString(suite.name()) + "." + suite.GetTestInfo(test)->name();
            if (PathMatchSpecW(Wide(name).c_str(), Wide(pattern).c_str())) return true;
        }
    }
    return false;
}

void RunOnScaledScreen(const CString& filter)
{
    for (const CString& pattern : SplitString(filter, ":"))
        EXPECT_TRUE(MatchesATest(pattern)) << "No test is called " << pattern;
    // This returns before the registry is changed, so there is nothing to undo.
    if (GetDpiForSystem() != 96) GTEST_SKIP() << "The screen is scaled already.";
    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    // CreateProcessW may write to its command line, so this must be a string that can be modified.
    std::wstring command =
        L"\"" + std::wstring(program) + L"\" --gtest_brief=1 --gtest_output= --gtest_filter=" + Wide(filter);
    RegSetKeyValueW(HKEY_CURRENT_USER, Desktop, Value, REG_DWORD, &Dpi, sizeof Dpi);
    SetEnvironmentVariableW(Second, L"1");
    // Without this, the new process would run only a part of the tests. This process has already read the
    // variables.
    for (const wchar_t* name : {L"GTEST_TOTAL_SHARDS", L"GTEST_SHARD_INDEX"})
        SetEnvironmentVariableW(name, nullptr);
    STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION process{};
    EXPECT_TRUE(CreateProcessW(program, command.data(), nullptr, nullptr, TRUE, 0, nullptr, nullptr, &startup,
                               &process));
    // The child got its copy of the environment when it was created. If the variable stayed,
    // IsOnScaledScreen would return true in this process too.
    SetEnvironmentVariableW(Second, nullptr);
    const CHandle running(process.hProcess), thread(process.hThread);
    // The other process has its own watchdog.
    while (WaitForSingleObject(running, 1000) == WAIT_TIMEOUT) NoteActivity();
    // If the process didn't start, the wait above fails at once and the code stays 1. The checks
    // are EXPECT and not ASSERT, so that the registry value is removed even then.
    DWORD code = 1;
    GetExitCodeProcess(running, &code);
    EXPECT_EQ(code, 0u);
    RegDeleteKeyValueW(HKEY_CURRENT_USER, Desktop, Value);
}
