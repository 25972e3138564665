/*
 * Makes programs crash in several ways and checks that each ends with code 99 and names the cause.
 * The crashes happen in the child processes of death tests, so the test program itself goes on.
 * FaultyWindow fails inside a message handler, CallItself fills the stack, and a thread throws.
 * The last test also reads the report file and the text of the message box.
 */
#include "framework/crash.h"

#include <gmock/gmock.h>

#include <stdexcept>

#include "framework/app.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/wnd.h"

namespace {

// Windows calls this window's handler directly, and would ignore an exception in it.
class FaultyWindow : public CWnd
{
public:
    template<class Answer>
    explicit FaultyWindow(Answer answer)
    {
        OnMessage(WM_SHOWWINDOW, answer);
        Create({.style = WS_POPUP});
        // Showing the window sends WM_SHOWWINDOW, so the constructor already runs the faulty
        // handler.
        Show();
    }

    void ReadNowhere()
    {
        // Volatile, so that the compiler can't foresee the null pointer and drop the read.
        const int* volatile nowhere = nullptr;
        result = *nowhere;
    }
    void Throw() { throw std::runtime_error("no such track"); }

private:
    volatile int result = 0;
};

// The stack must really grow: each call holds 500 bytes and still needs them after the inner call
// returns, so it can't become a loop.
[[gnu::noinline, gnu::optimize("O0")]] int CallItself(int depth)
{
    const volatile char room[500] = {char(depth)};
    return depth < 0 ? 0 : CallItself(depth + 1) + room[0];
}

TEST(CrashDeathTest, EndsTheProgramWhenTheStackIsFull)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(CallItself(0), testing::ExitedWithCode(99), "Crashed with code 0xc00000fd");
}

TEST(CrashDeathTest, ShowsTheExceptionOfAThread)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    const auto work = [](std::stop_token) { throw std::runtime_error("no such track"); };
    EXPECT_EXIT(CThread(work).Join(), testing::ExitedWithCode(99), "no such track");
}

TEST(CrashDeathTest, EndsTheProgramInAWindowToo)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(FaultyWindow(&FaultyWindow::ReadNowhere), testing::ExitedWithCode(99),
                "Crashed with code 0xc0000005");
    EXPECT_EXIT(FaultyWindow(&FaultyWindow::Throw), testing::ExitedWithCode(99), "no such track");
}

TEST(CrashDeathTest, NamesTheFileWithTheTrace)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    wchar_t folder[MAX_PATH];
    GetTempPathW(MAX_PATH, folder);
    const CString report = Narrow(folder) + "framework_tests.crash.txt";
    const auto crash = [&] {
        // Waits for the message box and closes it.
        const CThread user([&](std::stop_token) {
            HWND box;
            while (!(box = FindWindowW(L"#32770", L"Vestrel")) || !IsWindowVisible(box)) Sleep(10);
            // Checks in this process don't reach the parent, so the text goes into a file that is
            // compared there.
            EXPECT_TRUE(ReplaceWholeFile(report + ".seen", WindowText(GetDlgItem(box, 0xFFFF))));
            PostMessageW(box, WM_CLOSE, 0, 0);
        });
        struct : CWinApp
        {
            bool InitInstance() override { return FaultyWindow(&FaultyWindow::Throw).Exists(); }
        } program;
        program.Run();
    };
    EXPECT_EXIT(crash(), testing::ExitedWithCode(99), "no such track");
    EXPECT_THAT(ReadWholeFile(report).value_or(""), testing::HasSubstr("no such track\n  at "));
    EXPECT_THAT(ReadWholeFile(report + ".seen").value_or(""), testing::HasSubstr(report));
}

} // namespace
