/*
 * Answers message boxes with real input. AfxMessageBox doesn't return while the box is open, so
 * AnswerQuestion posts its checks and the click beforehand, and they run in the message loop of
 * the box.
 */
#include "tests/support/message.h"

#include <gtest/gtest.h>

#include "framework/app.h"
#include "skin/windows/skinmessagebox.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/waiting.h"

void AnswerQuestion(int textId, int firstButton, const char* picture)
{
    CWnd main;
    ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 300, 1000, 700}}));
    SetForegroundWindow(main);
    main.Post([&] {
        const HWND box = GetLastActivePopup(main);
        EXPECT_EQ(CWnd::FromHandle(box)->ItemText(firstButton), "Yes");
        TakePicture(box, picture);
        EXPECT_EQ(LayoutFaults(box), "");
        Click(GetDlgItem(box, firstButton));
    });
    // IDYES shows that the click has reached the right button, not only that the box was closed.
    EXPECT_EQ(AfxMessageBox(textId, MB_YESNO), IDYES);
}

void PressKeyInMessage(HWND box, WORD key)
{
    // A null pointer ends the function with a test failure before the wait uses it.
    const auto* const message = dynamic_cast<SkinMessageBox*>(CWnd::FromHandle(box));
    ASSERT_TRUE(message) << "The message box is closed.";
    WaitUntil("the message box to take keys", [&] { return message->TakesKeys(); });
    PressKey(key);
}
