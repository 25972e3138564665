// The kit on a screen with one and a half times as many pixels per inch. A program learns that when it
// starts: so this one starts itself once more.
#include <gtest/gtest.h>

#include "framework/handles.h"
#include "framework/wide.h"
#include "tests/skin/hosts.h"
#include "tests/support/picture.h"

namespace {

constexpr DWORD Dpi = 144;
constexpr wchar_t Desktop[] = L"Control Panel\\Desktop", Value[] = L"LogPixels", Second[] = L"SCALED_SCREEN";

class ScaledScreen : public testing::TestWithParam<const char*>
{
protected:
    void SetUp() override
    {
        if (GetDpiForSystem() != 96) GTEST_SKIP() << "this is the second one";
        RegSetKeyValueW(HKEY_CURRENT_USER, Desktop, Value, REG_DWORD, &Dpi, sizeof Dpi);
    }
    void TearDown() override { RegDeleteKeyValueW(HKEY_CURRENT_USER, Desktop, Value); }
};

TEST(SecondProgram, HasTheScaledScreen)
{
    CWnd window;
    ASSERT_TRUE(window.Create({.style = WS_POPUP}));
    EXPECT_EQ(window.Scale(96), GetEnvironmentVariableW(Second, nullptr, 0) ? int(Dpi) : 96);
}

TEST_P(ScaledScreen, TheKitFits)
{
    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    std::wstring command = L"\"" + std::wstring(program) +
                           L"\" --gtest_brief=1 --gtest_output= "
                           L"--gtest_filter=SecondProgram.*:" +
                           Wide(GetParam());
    SetEnvironmentVariableW(Second, L"1");
    // Else it would run only this program's share of those tests. This one has chosen its own by now.
    for (const wchar_t* name : {L"GTEST_TOTAL_SHARDS", L"GTEST_SHARD_INDEX"})
        SetEnvironmentVariableW(name, nullptr);
    STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION process{};
    ASSERT_TRUE(CreateProcessW(program, command.data(), nullptr, nullptr, TRUE, 0, nullptr, nullptr, &startup,
                               &process));
    SetEnvironmentVariableW(Second, nullptr);
    const CHandle running(process.hProcess), thread(process.hThread);
    EXPECT_EQ(WaitForSingleObject(running, 60000), WAIT_OBJECT_0);
    DWORD code = 1;
    GetExitCodeProcess(running, &code);
    EXPECT_EQ(code, 0u);
}

INSTANTIATE_TEST_SUITE_P(Tests, ScaledScreen,
                         testing::Values("Gallery.*", "MessageBoxes*", "SkinDialogs/0.*", "SkinDialogs/1.*",
                                         "Progress/0.Grows*:ListsInDialog*"));

} // namespace
