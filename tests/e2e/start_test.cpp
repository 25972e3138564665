/*
 * Checks that the recorder ends without showing a window if no editor waits for it, and otherwise
 * shows its panel and hands back an empty path when it is closed without a recording.
 */
#include <gtest/gtest.h>

#include "common/system/sharedblock.h"
#include "framework/wnd.h"
#include "tests/e2e/runningeditor.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

TEST(Start, RecorderWorksForAWaitingEditorOnly)
{
    const Installation product;
    {
        const Program alone(product.path + "\\Recorder\\Vestrel.exe");
        EXPECT_EQ(alone.WaitForWindow(), nullptr);
        EXPECT_NE(alone.WaitForEnd(), -1);
    }
    // Is created only now, because the first recorder must not find an editor.
    SharedBlock block;
    CWnd editor;
    ASSERT_TRUE(block.Create());
    ASSERT_TRUE(editor.Create({.style = WS_OVERLAPPEDWINDOW}));
    block.SetEditorWindow(editor);

    const Program recorder(product.path + "\\Recorder\\Vestrel.exe");
    const HWND panel = recorder.WaitForWindow();
    ASSERT_TRUE(panel);
    TakePicture(panel, "recorder-start");
    EXPECT_EQ(block.TakeRecording(), std::nullopt);
    PostMessageW(panel, WM_CLOSE, 0, 0);
    EXPECT_EQ(recorder.WaitForEnd(), 0);
    EXPECT_EQ(block.TakeRecording(), "");
}
