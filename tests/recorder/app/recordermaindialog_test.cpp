#include "recorder/app/recordermaindialog.h"

#include <gtest/gtest.h>

#include "tests/recorder/testrecorder.h"
#include "tests/support/heldfile.h"
#include "tests/support/testclip.h"

// The folder contains films on a disk that doesn't respond: one that must be recovered, and one whose length
// and picture are shown. A window that waits for them never gets to the end of the test.
TEST(RecorderMainDialog, ListsRecordsAndClosesWithoutWaitingForAFile)
{
    QuietRecorder recorder;
    const CString unfinished = recorder.settings.outputFolder + "\\2024-05-06_070809.part.mkv",
                  listed = recorder.settings.outputFolder + "\\slow.avi";
    for (const CString& path : {unfinished, listed}) ASSERT_TRUE(TestClip{.seconds = 1}.Write(path));
    HeldFile recovered(unfinished), shown(listed);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    recovered.AwaitReader();
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    choose(ID_RECORDINGS);
    EXPECT_TRUE(IsWindowVisible(dialog));
    shown.AwaitReader();
    choose(ID_RECORDINGS);
    shown.AwaitReader();
    choose(ID_COPY_SCREEN); // hides the list for a moment, as a recording does
    choose(ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}
