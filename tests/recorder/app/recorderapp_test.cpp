#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "tests/support/heldfolder.h"
#include "tests/support/message.h"

TEST(RecorderApp, ShowsMessagesInItsOwnBox)
{
    const TestRecorder recorder;
    AnswerQuestion(IDS_CANCEL_PROGRESS, IDC_MESSAGE_FIRST, "recorder-message");
}

TEST(RecorderApp, StartsWithItsOwnFolderWhileTheChosenOneDoesntRespond)
{
    struct : TestRecorder
    {
        void Restart() { LoadSettings(NamedFolder(L"APP_FOLDER") + "\\Recorder", folder.path); }
    } recorder;
    const TestFolder chosen;
    recorder.settings.outputFolder = chosen.path;
    ASSERT_TRUE(recorder.settings.SaveBaseSettings());
    recorder.Restart();
    EXPECT_EQ(recorder.settings.outputFolder, chosen.path);

    std::optional<HeldFolder> disk(chosen.path);
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    recorder.Restart();
    EXPECT_EQ(recorder.settings.outputFolder, recorder.folder.path + "\\TempZr");

    ASSERT_TRUE(recorder.settings.SaveBaseSettings()); // as for any choice in the panel
    disk.reset();
    recorder.Restart();
    EXPECT_EQ(recorder.settings.outputFolder, chosen.path) << "the user's choice is lost";
}
