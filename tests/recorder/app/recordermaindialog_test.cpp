#include "recorder/app/recordermaindialog.h"

#include <gtest/gtest.h>

#include "tests/recorder/testrecorder.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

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

TEST(RecorderMainDialog, ListsAFolderOnASlowDisk)
{
    QuietRecorder recorder;
    const CString folder = recorder.settings.outputFolder;
    for (const char* name : {"\\a.avi", "\\b.avi"}) ASSERT_TRUE(TestClip{.seconds = 1}.Write(folder + name));
    const SlowFolder disk(folder);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    for (int i = 0; i < 2; ++i) { // The second time, the selected file is selected again.
        choose(ID_RECORDINGS);
        EXPECT_EQ(2, SendDlgItemMessageW(dialog, IDC_RECORDINGS_LIST, LVM_GETITEMCOUNT, 0, 0));
        EXPECT_TRUE(
            WaitUntil([&] { return dialog.ItemText(IDC_FILE_FACTS).find("sound") != CString::npos; }));
    }
    choose(ID_EXIT);
}

TEST(RecorderMainDialog, ExitsWhileItsFirstCommandWaitsForTheFolder)
{
    QuietRecorder recorder;
    const HeldFolder disk(recorder.settings.outputFolder);
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    dialog.Post([&] {
        dialog.Send(WM_COMMAND, ID_RECORDINGS); // is not started a second time
        dialog.Send(WM_COMMAND, ID_EXIT);
    });
    dialog.Send(WM_COMMAND, ID_RECORDINGS);
    EXPECT_FALSE(dialog.Exists());
}

// After Cancel, the recorder can be used again, although the folder still doesn't respond.
TEST(RecorderMainDialog, CanBeUsedWhileTheFolderDoesntRespond)
{
    QuietRecorder recorder;
    RecorderMainDialog dialog(recorder);
    ASSERT_TRUE(dialog.Create());
    const auto choose = [&](int command) { dialog.Send(WM_COMMAND, WPARAM(command)); };
    choose(ID_RECORDINGS);
    HeldFolder disk(recorder.settings.outputFolder);
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    choose(ID_RECORDINGS);
    choose(ID_EXIT);
    EXPECT_FALSE(dialog.Exists());
}
