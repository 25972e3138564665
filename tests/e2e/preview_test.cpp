/*
 * Starts a film of 60 seconds in the preview and ends the editor long before it is over. The
 * canvas beside the play button is visible at first and hidden once the film runs, so its
 * disappearance tells when to exit.
 */
#include <gtest/gtest.h>

#include "editor/panels/resource.h"
#include "editor/preview/resource.h"
#include "tests/e2e/runningeditor.h"
#include "tests/support/testclip.h"

TEST(PreviewEndToEnd, TheEditorEndsCleanlyInTheMiddleOfAFilm)
{
    const Installation product;
    const CString film = product.folder.path + "\\clip.mp4";
    ASSERT_TRUE((TestClip{.seconds = 60, .width = 160, .height = 120, .rate = "5"}.Write(film)));
    const RunningEditor editor(product);
    editor.CloseWelcome();
    editor.Import({film});
    editor.Press(ID_ADD_TO_TIMELINE);

    const HWND bar = GetParent(WaitForControl(editor.Window(), IDC_PLAYER_BUTTON));
    const HWND canvas = FindWindowExW(bar, nullptr, L"#32770", nullptr);
    ASSERT_TRUE(IsWindowVisible(canvas));
    editor.Press(IDC_PLAYER_BUTTON);
    EXPECT_TRUE(WaitUntil("the film runs", [&] { return !IsWindowVisible(canvas); }));
    EXPECT_EQ(editor.Exit(), 0);
}
