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

class ScaledScreen : public testing::Test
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

TEST_F(ScaledScreen, TheKitFits)
{
    wchar_t program[MAX_PATH];
    GetModuleFileNameW(nullptr, program, MAX_PATH);
    std::wstring command = L"\"" + std::wstring(program) +
                           L"\" --gtest_brief=1 --gtest_output= "
                           L"--gtest_filter=SecondProgram.*:Gallery.*:MessageBoxes*:SkinDialogs*:Progress/"
                           L"0.Grows*:ListsInDialog*";
    SetEnvironmentVariableW(Second, L"1");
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

} // namespace
