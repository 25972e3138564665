/*
 * Starts the built programs and checks how they begin and end, and how they meet through the
 * SharedBlock. The first test uses the editor like a user and starts a second one beside it. The
 * second test takes the editor's place with a block and a window of its own, so that the recorder
 * finds somebody to work for.
 */
#include <gtest/gtest.h>

#include "common/system/sharedblock.h"
#include "framework/wnd.h"
#include "tests/road/program.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

void ClickCaptionButton(HWND window, const wchar_t* text)
{
    Click(FindWindowExW(window, nullptr, L"Button", text));
}

} // namespace

TEST(Start, EditorShowsItsWindowOnceAndEndsCleanly)
{
    const Program editor("VtrlPro.exe");
    const HWND window = editor.WaitForWindow();
    ASSERT_TRUE(window);
    TakePicture(window, "editor-start");

    // The block for the recorder is there, and clear.
    {
        // In a scope of its own, so that the test no longer holds the block when it checks at its
        // end that nobody can open it.
        SharedBlock block;
        ASSERT_TRUE(block.Open());
        EXPECT_EQ(block.TakeEditorWindow(), nullptr);
    }
    {
        const Program second("VtrlPro.exe");
        const HWND tips = second.WaitForWindow("Tips");
        ASSERT_TRUE(tips);
        PostMessageW(tips, WM_CLOSE, 0, 0);
        EXPECT_NE(second.WaitForEnd(), -1);
    }
    ClickCaptionButton(window, L"?");
    HWND help = window;
    for (int i = 0; i < 200 && help == window; ++i) {
        PumpMessages();
        // This returns the window itself as long as it has no active popup, hence the comparison.
        // After 200 rounds the loop gives up, and the assertion below fails.
        help = GetLastActivePopup(window);
    }
    ASSERT_NE(help, window);
    PumpMessages(500);
    TakePicture(help, "editor-help");
    PressKey(VK_ESCAPE);
    PumpMessages(200);
    EXPECT_FALSE(IsWindow(help));
    // With the help gone, this key reaches the main window, which must not close on it.
    PressKey(VK_ESCAPE);
    EXPECT_TRUE(IsWindow(window));
    ClickCaptionButton(window, L"x");
    EXPECT_EQ(editor.WaitForEnd(), 0);
    EXPECT_FALSE(SharedBlock().Open());
}

TEST(Start, RecorderWorksForAWaitingEditorOnly)
{
    {
        const Program alone("Recorder\\Vestrel.exe");
        EXPECT_EQ(alone.WaitForWindow(), nullptr);
        EXPECT_NE(alone.WaitForEnd(), -1);
    }
    SharedBlock block;
    CWnd editor;
    ASSERT_TRUE(block.Create());
    ASSERT_TRUE(editor.Create({.style = WS_OVERLAPPEDWINDOW}));
    // The block must name a window before the recorder starts, because without a waiting editor it
    // ends without showing its own, as above.
    block.SetEditorWindow(editor);

    const Program recorder("Recorder\\Vestrel.exe");
    const HWND panel = recorder.WaitForWindow();
    ASSERT_TRUE(panel);
    TakePicture(panel, "recorder-start");
    EXPECT_EQ(block.TakeRecording(), std::nullopt);
    PostMessageW(panel, WM_CLOSE, 0, 0);
    EXPECT_EQ(recorder.WaitForEnd(), 0);
    EXPECT_EQ(block.TakeRecording(), "");
}
