#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/settings.h"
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

TEST(RecorderApp, FindsItsFilesOnAStickWithAnotherLetter)
{
    RestartedRecorder recorder;
    const TestFolder stick;
    const CString logo = stick.path + "\\logo.png";
    ASSERT_TRUE(ReplaceWholeFile(logo, "picture"));
    const auto onFormerDrive = [](const CString& path) { return "Q" + path.substr(1); };
    recorder.settings.outputFolder = onFormerDrive(stick.path);
    recorder.settings.caption.imageFile = onFormerDrive(logo);
    ASSERT_TRUE(recorder.settings.SaveBaseSettings() && recorder.settings.SaveUserInfoSettings());
    WriteProfileString(recorder.settings.iniPath, "Place", "Folder", onFormerDrive(recorder.folder.path));
    for (int start = 0; start < 2; ++start) {
        recorder.Restart();
        EXPECT_EQ(recorder.settings.outputFolder, stick.path);
        EXPECT_EQ(recorder.settings.caption.imageFile, logo);
    }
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
