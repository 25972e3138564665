/*
 * Checks that AfxMessageBox shows the editor's own box over the active window and returns the
 * answer that was clicked.
 */
#include "tests/editor/testeditor.h"

#include <gtest/gtest.h>

#include "editor/app/resource.h"
#include "editor/resource.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

TEST(EditorApp, ShowsMessagesInItsOwnBox)
{
    const TestEditor editor;
    CWnd main;
    ASSERT_TRUE(main.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {400, 300, 1000, 700}}));
    SetForegroundWindow(main);
    // Posted beforehand because AfxMessageBox returns only after the click. The function then runs
    // while the box is open and finds it as the last active popup of the main window.
    main.Post([&] {
        const HWND box = GetLastActivePopup(main);
        EXPECT_EQ(CWnd::FromHandle(box)->ItemText(IDC_MESSAGE_FIRST), "Yes");
        TakePicture(box, "editor-message");
        EXPECT_EQ(LayoutFaults(box), "");
        Click(GetDlgItem(box, IDC_MESSAGE_FIRST));
    });
    EXPECT_EQ(AfxMessageBox(IDS_DELETE_SELECTED, MB_YESNO), IDYES);
}
