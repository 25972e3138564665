#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "framework/file.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "tests/support/heldfolder.h"
#include "tests/support/message.h"

TEST(RecorderApp, ShowsMessagesInItsOwnBox)
{
    const TestRecorder recorder;
    AnswerQuestion(IDS_CANCEL_PROGRESS, IDC_MESSAGE_FIRST, "recorder-message");
}

namespace {

struct RestartedRecorder : TestRecorder
{
    void Restart() { LoadSettings(NamedFolder(L"APP_FOLDER") + "\\Recorder", folder.path); }
};

} // namespace

// At the first start, the user's folder for films is on a drive that isn't connected.
TEST(RecorderApp, ReturnsToTheUsersFolderWhenItIsBack)
{
    RestartedRecorder recorder;
    const TestFolder drive;
    const CString videos = drive.path + "\\Videos", beside = recorder.folder.path + "\\TempZr";
    ASSERT_TRUE(ReplaceWholeFile(videos, "") && DeleteFilesInFolder(recorder.folder.path, "init.dat"));
    const auto restart = [&] {
        recorder.settings = {.usualFolder = videos + "\\Vestrel"};
        recorder.Restart();
        return recorder.settings.outputFolder;
    };
    EXPECT_EQ(beside, restart());
    EXPECT_EQ(videos + "\\Vestrel", recorder.settings.missingFolder) << "the user isn't told";
    ASSERT_TRUE(recorder.settings.SaveBaseSettings() && ReplaceWholeFile(beside + "\\first.wqz", "take"));
    EXPECT_EQ(beside, restart());
    ForceDeleteFile(videos);
    EXPECT_EQ(videos + "\\Vestrel", restart());
    EXPECT_EQ("", recorder.settings.missingFolder);
}

TEST(RecorderApp, StartsWithItsOwnFolderWhileTheChosenOneDoesntRespond)
{
    RestartedRecorder recorder;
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
