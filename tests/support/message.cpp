#include "tests/support/message.h"

#include <gtest/gtest.h>

#include "framework/app.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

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
    EXPECT_EQ(AfxMessageBox(textId, MB_YESNO), IDYES);
}
