/*
 * Checks what the recorder makes of its stored settings at a start, above all of paths whose
 * folder is gone, has moved or doesn't respond. A test changes the settings, saves them to its own
 * folder, and calls Restart, which loads them again in the same process. What counts afterwards is
 * the output folder in use, the folder reported as missing, the news for the user and what was
 * stored. Settings have to be saved before Restart, as it reads them from the files.
 */
#include "tests/recorder/testrecorder.h"

#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/playerwindowsettings.h"
#include "common/files/settings.h"
#include "framework/file.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "spare/common/fileaccess.h"
#include "tests/support/heldfolder.h"
#include "tests/support/message.h"
#include "tests/support/otherprogram.h"

TEST(RecorderApp, ShowsMessagesInItsOwnBox)
{
    const TestRecorder recorder;
    AnswerQuestion(IDS_CANCEL_PROGRESS, IDC_MESSAGE_FIRST, "recorder-message");
}

namespace {

struct RestartedRecorder : TestRecorder
{
    // Only loads the settings again and doesn't empty them before. A test that must not find old
    // values in memory assigns new settings first.
    void Restart(const CString& shippedFolder = NamedFolder(L"APP_FOLDER") + "\\Recorder")
    {
        LoadSettings(shippedFolder, folder.path);
    }
};

} // namespace

// They would count as switched off, and the next change would store that.
TEST(RecorderApp, WaitsForSettingsThatAnotherProgramHolds)
{
    RestartedRecorder recorder;
    recorder.settings.recordCursor = true;
    ASSERT_TRUE(recorder.settings.SaveBaseSettings());
    recorder.settings = {};
    // The file is open without sharing for a while, so an attempt to read it fails until the other
    // program lets go. Restart has to wait that long.
    const OtherProgram backup =
        OtherProgram::Holding(recorder.folder.path + "\\init.dat", Sharing::Nothing, 3000);
    recorder.Restart();
    EXPECT_TRUE(recorder.settings.recordCursor);
}

// At the first start, the user's folder for films is on a drive that isn't connected.
TEST(RecorderApp, ReturnsToTheUsersFolderWhenItIsBack)
{
    RestartedRecorder recorder;
    const TestFolder drive;
    const CString videos = drive.path + "\\Videos", beside = recorder.folder.path + "\\TempZr";
    // A file with the name of the parent folder makes it impossible to create the folder for films
    // below it, like a drive that is absent. Without init.dat, this counts as a first start.
    ASSERT_TRUE(ReplaceWholeFile(videos, "") && DeleteFilesInFolder(recorder.folder.path, "init.dat"));
    const auto restart = [&] {
        recorder.settings = {.usualFolder = videos + "\\Vestrel"};
        recorder.Restart();
        return recorder.settings.outputFolder;
    };
    EXPECT_EQ(beside, restart());
    EXPECT_EQ(videos + "\\Vestrel", recorder.settings.missingFolder) << "the user isn't told";
    // From now on the substitute folder is stored and even contains a film. Neither may keep the
    // recorder there once the user's folder can be created again.
    ASSERT_TRUE(recorder.settings.SaveBaseSettings() && ReplaceWholeFile(beside + "\\first.wqz", "take"));
    EXPECT_EQ(beside, restart());
    ForceDeleteFile(videos);
    EXPECT_EQ(videos + "\\Vestrel", restart());
    EXPECT_EQ("", recorder.settings.missingFolder);
}

// The user has deleted or renamed it, and its disk is there.
TEST(RecorderApp, TellsOnceThatItsFolderIsGone)
{
    RestartedRecorder recorder;
    const CString chosen = recorder.folder.path + "\\chosen", usual = recorder.folder.path + "\\TempZr";
    recorder.settings.outputFolder = chosen;
    ASSERT_TRUE(recorder.settings.SaveBaseSettings());
    // The first start reports the lost folder and stores the usual one in its place, so the second
    // start finds nothing to report.
    for (const bool isFirst : {true, false}) {
        recorder.Restart();
        EXPECT_EQ(recorder.settings.outputFolder, usual);
        EXPECT_EQ(recorder.news->Take().find(chosen) != CString::npos, isFirst);
        EXPECT_EQ(recorder.StoredSettings().outputFolder, usual);
    }
}

// The program was tried in an ordinary folder, and is now in one where only administrators can write.
TEST(RecorderApp, FindsItsFilesAfterItWasInstalled)
{
    RestartedRecorder recorder;
    const TestFolder installed, videos;
    const CString former = recorder.folder.path + "\\gone";
    ASSERT_TRUE(ReplaceWholeFile(installed.path + "\\logo.png", "picture"));
    recorder.settings.outputFolder = former + "\\TempZr";
    recorder.settings.caption.imageFile = former + "\\logo.png";
    ASSERT_TRUE(recorder.settings.SaveBaseSettings() && recorder.settings.SaveUserInfoSettings());
    // This is the folder in which the program was before. Paths below it can thus be recognised as
    // its own: the picture is looked for under the same name in the new folder, while the films go
    // to the user's usual folder.
    WriteProfileString(recorder.settings.iniPath, "Place", "Folder", former);
    DeleteFolderTree(recorder.folder.path + "\\TempZr");
    recorder.settings = {.usualFolder = videos.path + "\\Vestrel"};
    recorder.Restart(installed.path);
    EXPECT_EQ(recorder.settings.outputFolder, videos.path + "\\Vestrel");
    // Joined, so that both must be empty: such a move is nothing to tell the user.
    EXPECT_EQ(recorder.settings.missingFolder + recorder.news->Take(), "");
    EXPECT_EQ(recorder.settings.caption.imageFile, installed.path + "\\logo.png");
}

TEST(RecorderApp, FindsItsFilesOnAStickWithAnotherLetter)
{
    RestartedRecorder recorder;
    const TestFolder stick;
    const CString logo = stick.path + "\\logo.png";
    ASSERT_TRUE(ReplaceWholeFile(logo, "picture"));
    // Exchanges just the drive letter, so "C:\films" becomes "Q:\films".
    const auto onFormerDrive = [](const CString& path) { return "Q" + path.substr(1); };
    recorder.settings.outputFolder = onFormerDrive(stick.path);
    recorder.settings.caption.imageFile = onFormerDrive(logo);
    ASSERT_TRUE(recorder.settings.SaveBaseSettings() && recorder.settings.SaveUserInfoSettings());
    // The program's former place has the letter Q as well. The stick's folder isn't below that
    // place, so only the letter can tell where the files are now.
    WriteProfileString(recorder.settings.iniPath, "Place", "Folder", onFormerDrive(recorder.folder.path));
    WriteProfileString(recorder.settings.iniPath, "QDEPlaySettings", "tupianwenjian", onFormerDrive(logo));
    // The second start reads what the first one has left in the files and must not change it
    // again.
    for (int start = 0; start < 2; ++start) {
        recorder.Restart();
        EXPECT_EQ(recorder.settings.outputFolder, stick.path);
        EXPECT_EQ(recorder.settings.caption.imageFile, logo);
        EXPECT_EQ(ReadPlayerWindowSettings(recorder.settings.iniPath).imageFile, logo);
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

    // In an optional, so that the folder can respond again before the test ends. The waiting is
    // cancelled as the user would do it.
    std::optional<HeldFolder> disk(chosen.path);
    WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
    recorder.Restart();
    EXPECT_EQ(recorder.settings.outputFolder, recorder.folder.path + "\\TempZr");

    // The folder in use is only a substitute at this moment. Saving must not put it in place of
    // the chosen one, which the last start proves.
    ASSERT_TRUE(recorder.settings.SaveBaseSettings()); // as for any choice in the panel
    disk.reset();
    recorder.Restart();
    EXPECT_EQ(recorder.settings.outputFolder, chosen.path) << "the user's choice is lost";
}
