/*
 * Tests what becomes of the user's input while AskWithCancel waits for a function. That function
 * itself plays the impatient user through BeUsed, and UsedWindow writes down what reaches its
 * WindowProc. In the first test the input arrives after the wait, in the second it is lost because
 * the window is disabled by then.
 */
#include "skin/windows/askwithcancel.h"

#include <gtest/gtest.h>

#include "tests/skin/hosts.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"

namespace {

class UsedWindow : public CWnd
{
public:
    UsedWindow()
    {
        Create({.style = WS_POPUP | WS_VISIBLE, .rect = {100, 100, 500, 400}});
        SetForegroundWindow(*this);
        SetFocus(*this);
        PumpMessages();
    }
    // Can be called by another thread.
    void BeUsed()
    {
        Click(*this, {50, 60});
        PressKey('A');
        Click(*this, {250, 60});
    }

    CString seen; // the clicks and keys that have reached the window
    // Atomic because WindowProc counts while the function given to AskWithCancel, which may run on
    // another thread, reads.
    std::atomic<int> paints = 0;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_LBUTTONDOWN) seen += Format("click %ld ", CPoint::FromMessage(lParam).x);
        if (message == WM_KEYDOWN) seen += Format("key %c ", char(wParam));
        if (message == WM_TIMER) seen += "timer ";
        if (message == WM_PAINT) ++paints;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

class Question : public testing::Test
{
protected:
    const EditorHost host;
    UsedWindow window;
};

} // namespace

TEST_F(Question, WhatTheUserDoesDuringAShortWaitHappensAfterwards)
{
    // A timer message that got through during the wait would leave its word in the text that the
    // function returns.
    SetTimer(window, 1, 10, nullptr);
    const auto ask = [this] {
        window.BeUsed();
        const int before = window.paints;
        window.Invalidate();
        // Painting must go on during the wait, although input is held back. The window has been
        // painted before, so only a higher count proves it.
        WaitUntil("the window to repaint", [&] { return window.paints > before; });
        return window.seen;
    };
    EXPECT_EQ(AskWithCancel("", ask), "");
    // Stopped before the messages are pumped, as a timer's word would spoil the exact comparison
    // below.
    KillTimer(window, 1);
    PumpMessages();
    EXPECT_EQ(window.seen, "click 50 key A click 250 ");
}

TEST_F(Question, WhatTheUserDoesWhileItCanBeCancelledHasNoEffect)
{
    const auto ask = [this] {
        PressKey(VK_SPACE); // too early for the button "Cancel"
        // The window is disabled once the progress window is up. Input before that would be kept
        // for later, as in the test above, instead of being dropped.
        WaitUntil("the progress window", [this] { return !IsWindowEnabled(window); });
        PumpMessages(200);
        window.BeUsed();
        return true;
    };
    EXPECT_EQ(AskWithCancel("", ask), true);
    PumpMessages();
    EXPECT_EQ(window.seen, "");
    EXPECT_TRUE(IsWindowEnabled(window));
}
