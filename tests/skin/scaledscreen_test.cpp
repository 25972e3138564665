#include "tests/support/scaledscreen.h"

#include <gtest/gtest.h>

#include "framework/wnd.h"

namespace {

class ScaledScreen : public testing::TestWithParam<const char*>
{
};

TEST(SecondProgram, HasTheScaledScreen)
{
    CWnd window;
    ASSERT_TRUE(window.Create({.style = WS_POPUP}));
    EXPECT_EQ(window.Scale(96), IsOnScaledScreen() ? 144 : int(GetDpiForSystem()));
}

TEST_P(ScaledScreen, TheControlsFit)
{
    RunOnScaledScreen(CString("SecondProgram.*:") + GetParam());
}

INSTANTIATE_TEST_SUITE_P(Tests, ScaledScreen,
                         testing::Values("Gallery.*", "MessageBoxes*", "SkinDialogs/0.*", "SkinDialogs/1.*",
                                         "Progress/0.Grows*:ListsInDialog*",
                                         "CanvasDialog.AnUnsteadyClick*"));

} // namespace
