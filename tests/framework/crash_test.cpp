#include "framework/crash.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "framework/wnd.h"

namespace {

// Windows itself calls the window here, and would keep to itself what goes wrong.
class FaultyWindow : public CWnd
{
public:
    template<class Answer>
    explicit FaultyWindow(Answer answer)
    {
        OnMessage(WM_SHOWWINDOW, answer);
        Create({.style = WS_POPUP});
        Show();
    }

    void ReadNowhere()
    {
        const int* volatile nowhere = nullptr;
        result = *nowhere;
    }
    void Throw() { throw std::runtime_error("no such track"); }

private:
    volatile int result = 0;
};

TEST(CrashDeathTest, EndsTheProgramAlsoInAWindow)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    EXPECT_EXIT(FaultyWindow(&FaultyWindow::ReadNowhere), testing::ExitedWithCode(99),
                "Crashed with code 0xc0000005");
    EXPECT_EXIT(FaultyWindow(&FaultyWindow::Throw), testing::ExitedWithCode(99), "no such track");
}

} // namespace
