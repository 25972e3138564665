// Tests the list of recordings in the real recorder, up to the file that the editor gets.
#include <gtest/gtest.h>

#include <windows.h>
#include <commctrl.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/memoryshare.h"
#include "framework/wide.h"
#include "recfile/recordingreader.h"
#include "recorder/app/resource.h"
#include "recorder/tools/resource.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/craftedfiles.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

// Also works for controls of other processes.
CString TextIn(HWND control)
{
    wchar_t text[256] = {};
    // Windows copies the text of this message between processes. GetWindowTextW doesn't fetch the
    // text of controls in another process.
    SendMessageW(control, WM_GETTEXT, std::size(text), LPARAM(text));
    return Narrow(text);
}

// Recognises the dialog by a control that it contains, so the identifier must not occur in another
// window that is open at the time.
HWND WaitForDialogWith(int id)
{
    return WaitForTopWindow("a dialog", [=](HWND window) { return GetDlgItem(window, id); });
}

struct Recordings : testing::Test
{
    // The folder must exist before the recorder runs, because the tests put their files into it
    // first.
    Recordings() { CreateDirectoryW(WidePath(folder).c_str(), nullptr); }

    // The files have to be in place before this call. It may be called again to replace a recorder
    // that has ended.
    void OpenList()
    {
        recorder.emplace(product, editor);
        recorder->Press(IDC_RECORDINGS);
        window = WaitForDialogWith(IDC_RECORDINGS_LIST);
    }
    void WaitForFacts(const CString& text) const
    {
        // The facts first show the name alone and get the details later, so the whole text is
        // compared until it fits.
        WaitUntil(text, [&] {
            wchar_t facts[256] = {};
            SendDlgItemMessageW(window, IDC_FILE_FACTS, WM_GETTEXT, std::size(facts), LPARAM(facts));
            return Narrow(facts) == text;
        });
    }

    // Without a popup, GetLastActivePopup returns the list's own window, which doesn't have this
    // button.
    bool ShowsMessage() const { return GetDlgItem(GetLastActivePopup(window), IDC_MESSAGE_FIRST); }

    const Installation product;
    const CString folder = product.path + "\\Recorder\\TempZr";
    WaitingEditor editor;
    std::optional<RunningRecorder> recorder;
    HWND window = nullptr;
};

} // namespace

TEST_F(Recordings, WithHugePicturesOfKeysTakeLittleMemory)
{
    // At 4 bytes per pixel, one unpacked picture takes 5792 × 5792 × 4 bytes, almost 128 MiB.
    // Unpacking them together would need a multiple of that.
    const CStringArray keys(MaxOverlayPictures, BlankPng(5792, 5792));
    ASSERT_TRUE(ReplaceWholeFile(folder + "\\keys.wqz", BlankRecording(320, 240, 1, 25, keys)));
    OpenList();
    // While the name stands alone, the file is still being read, and the memory is measured again
    // and again during this time. A failure ends the loop too.
    while (TextIn(GetDlgItem(window, IDC_FILE_FACTS)) == "keys.wqz" && !HasFailure())
        ExpectModest(*recorder, window, 1);
    WaitForFacts("keys.wqz\n320 × 240, 25 frames/s, no sound");
}

TEST_F(Recordings, AreRecoveredWithoutPicturesThatOverlap)
{
    const CString path = folder + "\\2026-01-02_030405.wqz";
    // Recovery removes the ".part" from the name, so the loop below measures until the file
    // appears under its final name.
    ASSERT_TRUE(ReplaceWholeFile(path + ".part", RecordingWithOverlappingPictures()));
    recorder.emplace(product, editor);
    while (!FileExists(path) && !HasFailure()) ExpectModest(*recorder, recorder->Panel(), 1);
}

TEST_F(Recordings, AreListedNewestFirstRenamedAndGivenToTheEditor)
{
    // Written before the film, so it is the older one and comes second in the list.
    ASSERT_TRUE(TestRecording().Write(folder + "\\a.wqz"));
    // A sampling rate of 0 gives a film without sound, as the facts below confirm.
    ASSERT_TRUE(TestClip{.sampleRate = 0}.Write(folder + "\\b.mp4"));
    // None of these may be listed: a foreign program, a text, and a film in a folder left by an
    // unfinished conversion. That folder must even be gone once the list is open.
    for (const char* other : {"\\setup.exe", "\\notes.txt", "\\Vestrel.unfinished\\result.mp4"}) {
        CreateDirectoryW(WidePath(GetFolderOfPath(folder + other)).c_str(), nullptr);
        ASSERT_TRUE(ReplaceWholeFile(folder + other, "MZ"));
    }
    OpenList();
    WaitForFacts("b.mp4\n320 × 240, 25 frames/s, no sound");
    EXPECT_EQ(2, SendDlgItemMessageW(window, IDC_RECORDINGS_LIST, LVM_GETITEMCOUNT, 0, 0));
    EXPECT_EQ(CStringArray(), ListSubfolders(folder));
    SendDlgItemMessageW(window, IDC_RECORDINGS_LIST, WM_KEYDOWN, VK_DOWN, 0);
    WaitForFacts("a.wqz\n320 × 240, 25 frames/s, with sound");
    TakePicture(window, "recorder-list");

    // Posted, because the command opens a dialog and a sent one would return only after its end.
    PostMessageW(window, WM_COMMAND, ID_RENAME, 0);
    const HWND rename = WaitForDialogWith(IDC_NEW_NAME);
    SendDlgItemMessageW(rename, IDC_NEW_NAME, WM_SETTEXT, 0, LPARAM(L"tour"));
    Answer(rename, IDOK);
    WaitForFacts("tour.wqz\n320 × 240, 25 frames/s, with sound");
    Press(window, ID_USE_IN_EDITOR);
    EXPECT_EQ(folder + "\\tour.wqz", editor.WaitForRecording());
    EXPECT_EQ(0, recorder->WaitForEnd());
}

TEST_F(Recordings, AreConvertedAndCutWithTypedNames)
{
    ASSERT_TRUE(TestRecording().Write(folder + "\\a recording with a long name.wqz"));
    OpenList();
    WaitForFacts("a recording with a long name.wqz\n320 × 240, 25 frames/s, with sound");
    EXPECT_TRUE(IsWindowEnabled(GetDlgItem(window, IDC_PLAY_SELECTED)));
    // Types the path into the file dialog, confirms it and closes the message that follows.
    const auto save = [&](const CString& path) {
        constexpr int FileNameBox = 1148;
        const HWND dialog = WaitForDialogWith(FileNameBox);
        const HWND box = WaitForControl(dialog, FileNameBox);
        // Waits until the dialog has entered the suggested name, which would overwrite the typed one.
        WaitUntil("the suggestion", [=] { return !TextIn(box).empty(); });
        SendMessageW(box, WM_SETTEXT, 0, LPARAM(Wide(path).c_str()));
        Answer(dialog, IDOK);
        Answer(WaitForDialogWith(IDC_MESSAGE_FIRST), IDC_MESSAGE_FIRST);
    };
    PostMessageW(window, WM_COMMAND, ID_CONVERT_TO_AVI, 0);
    // A name without a folder must lead to the folder of the recordings.
    save("b.avi");
    EXPECT_EQ(100u, FrameNumbers(folder + "\\b.avi").size());
    PostMessageW(window, WM_COMMAND, ID_TRUNCATE_SELECTED, 0);
    // This is the window for cutting. Within this test, it hides the fixture's editor of the same
    // name.
    const HWND editor = WaitForDialogWith(IDC_TRUNCATE);
    for (const WPARAM key : {VK_RIGHT, VK_RIGHT}) PostMessageW(editor, WM_KEYDOWN, key, 0);
    // Two frames at 25 per second last 0.08 seconds. The cut at this position keeps two frames,
    // which the end of the test checks.
    WaitUntil("the second frame",
              [=] { return TextIn(GetDlgItem(editor, IDC_POSITION_TEXT)).starts_with("0:00.08"); });
    Press(editor, IDC_MARK_LAST);
    Press(editor, IDC_TRUNCATE); // A posted command could arrive before the click on "Mark last frame".
    // The name has no extension, and the recorder has to add ".wqz".
    save(product.folder.path + "\\c");
    HWND explorer = nullptr;
    // Explorer opens after the cut. Its window is closed so that it doesn't disturb later tests.
    WaitUntil("Explorer", [&] { return (explorer = FindWindowW(L"ExplorerWClass", nullptr)) != nullptr; });
    PostMessageW(explorer, WM_CLOSE, 0, 0);
    // The recording is still selected, not the film that was made of it.
    RecordingReader cut;
    ASSERT_TRUE(cut.Open(product.folder.path + "\\c.wqz"));
    EXPECT_EQ(2, cut.video.frameCount);
}

TEST_F(Recordings, AreNotPlayedWhenThereAreNone)
{
    OpenList();
    WaitUntil("the empty list", [&] { return IsWindowVisible(window); });
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(window, IDC_PLAY_SELECTED)));
}

TEST_F(Recordings, HideForAScreenshotAndForTheEditor)
{
    SetRecordedRange(product, {100, 100, 420, 340});
    OpenList();
    // Windows changes this number with the content of the clipboard, so the copy is noticed
    // whatever was there before.
    const DWORD before = GetClipboardSequenceNumber();
    PostMessageW(window, WM_COMMAND, ID_COPY_SCREEN, 0);
    // The list hides for the picture, so the test also waits until it is visible again.
    WaitUntil("the copy", [&] { return GetClipboardSequenceNumber() != before && IsWindowVisible(window); });
    // Opening fails while another program has the clipboard open, so it is tried repeatedly.
    WaitUntil("the clipboard", [] { return OpenClipboard(nullptr); });
    BITMAP bitmap{};
    // The bitmap belongs to the clipboard. It is read before the clipboard is closed and must not
    // be deleted here.
    GetObjectW(GetClipboardData(CF_BITMAP), sizeof bitmap, &bitmap);
    CloseClipboard();
    EXPECT_EQ(std::pair(320l, 240l), std::pair(bitmap.bmWidth, bitmap.bmHeight));
    PostMessageW(window, WM_COMMAND, ID_ADVANCED_EDITOR, 0);
    EXPECT_EQ("", editor.WaitForRecording());
}

TEST_F(Recordings, SurviveARecorderThatIsKilledWhileItChangesOne)
{
    const CString path = folder + "\\a.wqz";
    // 600 seconds at 0.1 frames per second give 60 pictures and ten minutes of sound, so writing
    // the file again takes some time.
    ASSERT_TRUE(TestRecording({.seconds = 600, .rate = 0.1f}).Write(path));
    const CString before = ReadWholeFile(path, MemoryShare::ForFiles).value();
    OpenList();
    PostMessageW(window, WM_COMMAND, ID_SET_COPYRIGHT, 0);
    PostMessageW(WaitForDialogWith(IDC_NEW_NAME), WM_COMMAND, IDOK, 0);
    // The text doesn't change. So if the change is completed before the recorder is killed, the file is still
    // the same.
    while (recorder->IsRunning() && GetFileSizeByName(path + ".part") == 0 && !ShowsMessage()) Sleep(1);
    // The loop has ended because the new file has its first bytes, a message is shown or the
    // recorder is gone. In the first case, the change is interrupted halfway.
    TerminateProcess(recorder->Handle(), 1);
    recorder->WaitForEnd();
    OpenList();
    WaitForFacts("a.wqz\n320 × 240, 0.1 frames/s, with sound");
    // Compares with EXPECT_TRUE, since EXPECT_EQ would print the content of both files on failure.
    EXPECT_TRUE(before == ReadWholeFile(path, MemoryShare::ForFiles));
    // The restarted recorder must have removed the incomplete copy and kept the original.
    EXPECT_FALSE(FileExists(path + ".part"));
}
