// Uses a copy of the product that can't be written to, as under "C:\Program Files".
#include <gtest/gtest.h>
#include <windows.h>
#include <commctrl.h>
#include <shlobj.h>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/writablefolder.h"
#include "editor/app/resource.h"
#include "editor/panels/resource.h"
#include "framework/wide.h"
#include "tests/e2e/editing.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/testrecording.h"

namespace {

// Controls of the recorder, whose header can't be included beside those of the editor.
constexpr int RecordButton = 21010, RecordingsButton = 21021, RecordingsList = 21030;

// Takes a CSIDL value and returns the product's own subfolder of that place.
CString FolderOfUser(int place)
{
    wchar_t path[MAX_PATH] = {};
    SHGetFolderPathW(nullptr, place, nullptr, 0, path);
    return Narrow(path) + "\\Vestrel";
}

// Needs a copy of the program in a folder that refuses new files. Without the copy or the
// protection, SetUp skips the test before its body runs.
struct Installed : testing::Test
{
    void SetUp() override
    {
        if (!FileExists(product.path + "\\VtrlPro.exe") || TakesFiles(product.path))
            GTEST_SKIP() << "This computer can't protect a folder.";
    }

    void WaitForRecordings(const RecorderUser& recorder, int count) const
    {
        const auto isList = [](HWND window) { return GetDlgItem(window, RecordingsList) != nullptr; };
        recorder.Press(RecordingsButton);
        const HWND window = WaitForTopWindow("the list of recordings", isList);
        // The list belongs to another process. Asking it works because LVM_GETITEMCOUNT passes no
        // pointers, which would not be valid there.
        WaitUntil(Format("%d recordings", count), [=] {
            return SendDlgItemMessageW(window, RecordingsList, LVM_GETITEMCOUNT, 0, 0) == count;
        });
    }

    const Installation product{NamedFolder(L"READ_ONLY_APP_FOLDER")};
    const CString settings = FolderOfUser(CSIDL_LOCAL_APPDATA), videos = FolderOfUser(CSIDL_MYVIDEO),
                  documents = FolderOfUser(CSIDL_PERSONAL);
};

} // namespace

TEST_F(Installed, RecordsEditsProducesAndFindsEverythingAgain)
{
    CString project, recording;
    {
        // The block ends the first editor before a second one opens the same project.
        const RunningEditor editor(product);
        editor.Answer(ID_RECORD_SCREEN);
        {
            const RecorderUser recorder;
            recorder.Press(RecordButton);
            recorder.WaitForTime(2);
            PressKey(VK_F8); // the panel hides, because the whole screen is recorded
            PressInPreviewer("Use");
        }
        WaitUntil("the editor to come back", [&] { return IsWindowVisible(editor.Window()); });
        editor.Press(ID_ADD_TO_TIMELINE);
        // Expects a folder without projects at the start: exactly one subfolder must appear, and
        // its name is also that of the project file in it.
        WaitUntil("the project", [&] { return ListSubfolders(documents).size() == 1; });
        const CString name = ListSubfolders(documents).at(0);
        project = documents + "\\" + name + "\\" + name + ".umproj";
        WaitForClips(project, 0, 1);
        recording = SavedProject(project).Clips(0).at(0).sourcePath;
        EXPECT_EQ(GetFolderOfPath(recording), videos);
        EXPECT_EQ(Produce(editor, "Lesson"), videos + "\\Lesson.mp4");
        // A folder that isn't a project must still be there after the editor has ended.
        CreateDirectoryW(WidePath(documents + "\\Ideas").c_str(), nullptr); // by the user
        EXPECT_EQ(editor.Exit(), 0);
    }
    EXPECT_TRUE(IsFolder(documents + "\\Ideas"));
    EXPECT_TRUE(FileExists(recording));
    // The program's own folder takes no files, so the settings of both programs must be in the
    // user's folder.
    EXPECT_TRUE(FileExists(settings + "\\Editor\\LogConfig.dat"));
    EXPECT_TRUE(FileExists(settings + "\\Recorder\\init.dat"));

    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    WaitForTitle(GetFileNameOfPath(GetFolderOfPath(project)) + " - ");
    TakePicture(editor.Window(), "editor-installed");
    EXPECT_EQ(Produce(editor, "Again"), videos + "\\Again.mp4");
    // This command brings up the recorder, so RecorderUser is created after it.
    editor.Press(ID_RECORD_SCREEN);
    const RecorderUser recorder;
    WaitForRecordings(recorder, 3); // the recording and both films
    // Posted rather than sent, so that the test doesn't wait inside the recorder while it closes.
    PostMessageW(recorder.Panel(), WM_CLOSE, 0, 0);
    WaitUntil("the editor to come back", [&] { return IsWindowVisible(editor.Window()); });
}

TEST_F(Installed, ShowsOlderRecordingsWhereTheyAre)
{
    const CString older = settings + "\\Recorder\\TempZr";
    // Creates the missing folders above this one too.
    SHCreateDirectoryExW(nullptr, Wide(older).c_str(), nullptr);
    ASSERT_TRUE(TestRecording().Write(older + "\\older.wqz"));
    // The recorder is given this object, so it must be created first and destroyed last.
    WaitingEditor editor;
    const RunningRecorder recorder(product, editor);
    WaitForRecordings(recorder, 1);
    // Otherwise the file would be counted among the recordings of a later run.
    DeleteFolderTree(older);
}
