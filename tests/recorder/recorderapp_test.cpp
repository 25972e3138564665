#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

TEST(RecorderApp, ShowsMessagesInItsOwnBox)
{
    const TestRecorder recorder;
    CWnd main;
    ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 300, 1000, 700}}));
    SetForegroundWindow(main);
    main.Post([&] {
        const HWND box = GetLastActivePopup(main);
        EXPECT_EQ(CWnd::FromHandle(box)->ItemText(IDC_MESSAGE_FIRST), "Yes");
        TakePicture(box, "recorder-message");
        EXPECT_EQ(LayoutFaults(box), "");
        Click(GetDlgItem(box, IDC_MESSAGE_FIRST));
    });
    EXPECT_EQ(AfxMessageBox(IDS_CANCEL_PROGRESS, MB_YESNO), IDYES);
}
