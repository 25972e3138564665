// Ends the editor in the middle of a narration, as a log-off or a power cut does, and starts it again.
#include <gtest/gtest.h>

#include "audio/voice/resource.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/panels/pagehost.h"
#include "editor/panels/resource.h"
#include "framework/file.h"
#include "tests/e2e/editing.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/speech.h"

TEST(Narration, IsRecoveredAfterALogOff)
{
    const Installation product;
    const MicrophoneTone tone(1300);
    const CString folder = product.path + "\\Recordings",
                  left = DraftOfEndedProgram(product.path + "\\Temp\\film.mp4");
    {
        const RunningEditor editor(product);
        editor.CloseWelcome();
        ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::Audio));
        const HWND page = GetParent(WaitForControl(editor.Window(), IDC_VOICE_RECORD));
        ChooseLoopInput(page);
        Press(page, IDC_VOICE_RECORD);
        // The texts can be compared like times because they have the same width: "0:00:02" is less
        // than "0:00:03".
        WaitUntil([&] { return WindowText(GetDlgItem(page, IDC_VOICE_TIME)) >= "0:00:03"; });
        // The recording must go on for another second while its page is hidden.
        ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::Clipbox));
        PumpMessages(1000);
        TakePicture(editor.Window(), "editor-recording-unseen");
        // Windows asks first and ends the session with a second message. Both are sent, not
        // posted, so the editor has handled them before the block closes.
        EXPECT_TRUE(SendMessageW(editor.Window(), WM_QUERYENDSESSION, 0, ENDSESSION_LOGOFF));
        SendMessageW(editor.Window(), WM_ENDSESSION, TRUE, ENDSESSION_LOGOFF);
    }
    // Written between the two runs, like the draft of a program that was cut off. The next start
    // must delete it and still offer the narration.
    ASSERT_TRUE(ReplaceWholeFile(left, "a film that was being written"));
    const RunningEditor editor(product);
    const auto isMessage = [](HWND window) { return GetDlgItem(window, IDC_MESSAGE_FIRST) != nullptr; };
    Answer(WaitForTopWindow("the message", isMessage), IDC_MESSAGE_FIRST);
    editor.CloseWelcome();
    const CStringArray files = ListFilesInFolder(folder);
    ASSERT_EQ(files.size(), 1u) << "the recording, which is offered only once";
    // More than three seconds were recorded, so 2000 ms of the tone leave room for delays at both
    // ends.
    EXPECT_GE(ToneMilliseconds(folder + "\\" + files[0], 1300), 2000);
    EXPECT_FALSE(FileExists(left));
    editor.Press(ID_ADD_TO_TIMELINE); // it is the selected clip
}
