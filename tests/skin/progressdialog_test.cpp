#include "skin/windows/progressdialog.h"

#include <gtest/gtest.h>

#include <windows.h>
#include <gdiplus.h>

#include "framework/thread.h"
#include "skin/windows/skinmessagebox.h"
#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

constexpr int OneTick = 1300;

template<class Host>
class Progress : public testing::Test
{
protected:
    Host host;
    ProgressDialog dialog;
};
using Hosts = testing::Types<EditorHost, RecorderHost>;
TYPED_TEST_SUITE(Progress, Hosts);

TYPED_TEST(Progress, StaysUntilTheJobIsDone)
{
    this->dialog.job->percent = 40;
    this->dialog.message = "Creating the video ...";
    ASSERT_TRUE(this->dialog.Create());
    this->dialog.ShowProgress(false, true);
    EXPECT_EQ(GetCapture(), this->dialog);
    this->host.TakePicture(this->dialog, "progress");
    PressKey(VK_ESCAPE);
    PressKey(VK_RETURN);
    this->dialog.job->percent = 99;
    PumpMessages(OneTick);
    EXPECT_TRUE(this->dialog.Exists());
    this->dialog.job->percent = 100;
    // Windows sends this when the program is minimised.
    this->dialog.Send(WM_SHOWWINDOW, FALSE, SW_PARENTCLOSING);
    WaitUntil([this] { return !this->dialog.Exists(); });
    EXPECT_EQ(GetCapture(), nullptr);

    // The same object can show another job. `true` resets the progress.
    ASSERT_TRUE(this->dialog.Create());
    this->dialog.ShowProgress(true, false);
    EXPECT_EQ(this->dialog.job->percent, 0);
    this->dialog.CloseProgress();
    EXPECT_FALSE(this->dialog.Exists());
}

TYPED_TEST(Progress, AModalRunEndsWithItsJob)
{
    const CThread job([&progress = *this->dialog.job](std::stop_token) {
        for (int percent = 0; percent <= 100; percent += 10) {
            progress.percent = percent;
            Sleep(20);
        }
    });
    this->dialog.DoModal();
    EXPECT_EQ(this->dialog.job->percent, 100);
}

TYPED_TEST(Progress, CancelAsksFirst)
{
    const auto& ids = this->host.Look();
    this->dialog.showCancel = true;
    ASSERT_TRUE(this->dialog.Create());
    this->dialog.ShowProgress(true, true);
    SetForegroundWindow(this->dialog);
    PumpMessages();
    const auto answer = [&](int button) {
        const CThread hand([&, box = HWND(this->dialog)](std::stop_token) {
            WaitUntil("the question", [=] { return GetLastActivePopup(box) != box; });
            this->dialog.Post([=] { Click(GetDlgItem(GetLastActivePopup(box), button)); });
        });
        Click(this->dialog.Item(ids.progressWindow.cancel));
    };
    answer(ids.messageBox.secondButton);
    EXPECT_FALSE(this->dialog.job->isCancelled);
    answer(ids.messageBox.firstButton);
    EXPECT_TRUE(this->dialog.job->isCancelled);
    WaitUntil([this] { return !this->dialog.Exists(); });
}

TYPED_TEST(Progress, LeavesTheUserTimeToReadAMessage)
{
    ASSERT_TRUE(this->dialog.Create());
    this->dialog.ShowProgress(true, true);
    this->dialog.job->percent = 100;
    this->dialog.Post([this] {
        const HWND box = GetLastActivePopup(this->dialog);
        PumpMessages(OneTick);
        EXPECT_TRUE(IsWindow(box));
        Click(GetDlgItem(box, this->host.Look().messageBox.firstButton));
    });
    EXPECT_EQ(ShowSkinMessage("The disk is full.", MB_OK), IDOK);
    WaitUntil([this] { return !this->dialog.Exists(); });
}

TYPED_TEST(Progress, GrowsForTheStartOfTheProgram)
{
    Gdiplus::Bitmap picture(64, 48, PixelFormat32bppARGB);
    Gdiplus::Graphics(&picture).Clear(Gdiplus::Color(30, 50, 70));
    ASSERT_TRUE(this->dialog.Create());
    this->dialog.ShowProgress(true, false);
    const CRect small = this->dialog.WindowRect();
    this->dialog.bigLayout = true;
    this->dialog.backgroundImage = &picture;
    this->dialog.message = "Loading modules ...";
    this->dialog.bigTitle = "Vestrel Pro";
    this->dialog.titleFontHeight = 30;
    this->dialog.titleRect = {20, 40, 440, 90};
    this->dialog.job->percent = 65;
    for (int i = 0; i < 2; ++i) this->dialog.ShowProgress(false, false);
    const CRect big = this->dialog.WindowRect();
    EXPECT_EQ(big.Width(), small.Width() + this->dialog.Scale(160));
    EXPECT_EQ(big.Height(), small.Height() + this->dialog.Scale(200));
    this->host.TakePicture(this->dialog, "progress-start");
    this->dialog.bigLayout = false;
    this->dialog.ShowProgress(false, false);
    EXPECT_EQ(this->dialog.WindowRect(), small);
}

} // namespace
