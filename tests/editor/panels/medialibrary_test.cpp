/*
 * Drives the media library of a running editor with commands, clicks and keys, then compares the
 * library's file, the tree, the project and the shown messages. A test first selects a row, then
 * sets the files, answers or dialog steps that the next command will use, and sends the command
 * last. Stored parses the file from disk, so its outline shows what was saved and not what the
 * page has in memory. The tests about slow disks hold a folder, cancel the wait, and let the
 * released threads finish before they look at the files.
 */
#include "spare/skin/treelistvariants.h"
#include "editor/panels/library/medialibrarypanel.h"

#include <gmock/gmock.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/dialogs/audio/audioitempropertiesdialog.h"
#include "editor/dialogs/audio/resource.h"
#include "editor/dialogs/rename/resource.h"
#include "editor/panels/library/resource.h"
#include "editor/timeline/resource.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/editor/openeditor.h"
#include "tests/support/heldfolder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/waiting.h"

using namespace testing;

namespace {

// Returns the visible child window of this class.
template<class Window>
Window* FindChild(HWND parent)
{
    // The search goes depth first and stops at the first match. A hidden window is skipped
    // together with its whole content, so a panel on a page that isn't shown is not found. The
    // cast gives null for a window of another class, and the search then goes on inside it.
    // Without a match the result is null.
    Window* found = nullptr;
    for (HWND child = GetWindow(parent, GW_CHILD); child && !found; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        found = dynamic_cast<Window*>(CWnd::FromHandle(child));
        if (!found) found = FindChild<Window>(child);
    }
    return found;
}

// Returns the folders and files like this: "Video[a.mp4] Audio[]".
CString Outline(const MediaLibrary& library, const CString& folder = {})
{
    // Each call lists the entries directly in one folder and calls itself with the id of a folder
    // it meets; the empty id is the top level. The order is that of library.entries, so comparing
    // outlines also checks the order. An entry whose folder id belongs to no listed folder doesn't
    // appear in the text.
    CString text;
    for (const MediaLibraryRecord& entry : library.entries)
        if (entry.folderId == folder)
            text += (text.empty() ? "" : " ") + entry.name +
                    (entry.isFolder ? "[" + Outline(library, entry.id) + "]" : "");
    return text;
}

// Reads the file anew at each call. A file that can't be read counts as empty and gives "", so a
// test has to close its exclusive handles before it calls this.
CString Stored()
{
    MediaLibrary library;
    library.Append(ReadWholeFile(MediaLibraryPanel::LibraryPath()).value_or(""));
    return Outline(library);
}

TEST(MediaLibrary, AddsFilesAsFarAsTheyAreReadable)
{
    MediaLibrary library;
    library.AddMediaItem("C:\\a\\介绍.mp4", library.AddFolder("Inner", library.AddFolder("Outer")));
    const CString bytes = library.Store();
    // Two folders and one file make three records of 588 bytes, 1764 in all. The file comes last,
    // so its record starts at 1176 and its path at 1176 + 324 = 1500. The comparison below reads
    // up to a zero, so the path must be terminated inside the record.
    ASSERT_EQ(bytes.size(), 3 * 588u);
    EXPECT_STREQ(&bytes[2 * 588 + 324], "C:\\a\\介绍.mp4");
    // The cases are: the whole library; two copies in a row, where each must keep its own folders;
    // a last record that lacks one byte and is left out; a missing first record, so that Inner
    // rises to the top level; and 2000 bytes that would be long enough for three records but give
    // no entry.
    for (const auto& [part, expected] : {std::pair{bytes, "Outer[Inner[介绍.mp4]]"},
                                         {bytes + bytes, "Outer[Inner[介绍.mp4]] Outer[Inner[介绍.mp4]]"},
                                         {bytes.substr(0, 3 * 588 - 1), "Outer[Inner[]]"},
                                         {bytes.substr(588), "Inner[介绍.mp4]"},
                                         {CString(2000, 'x'), ""}}) {
        MediaLibrary read;
        read.Append(part);
        EXPECT_EQ(Outline(read), expected);
    }
}

class LibraryPage : public Test
{
protected:
    void SetUp() override
    {
        editor.Command(ID_VIEW_MEDIA_LIBRARY);
        // FindChild passes over hidden windows, so the command that shows the page must come
        // first.
        tree = &FindChild<TreeListFrame>(editor.Window())->tree;
    }
    // Positions count from 0 over the rows at the top level. The library starts with Video, Audio
    // and Image as 0, 1 and 2, and what is added there later follows from 3.
    void ClickFolder(int position)
    {
        Click(*tree, tree->ItemRect(tree->GetRootChildAt(position), true).Center());
    }
    // Clicks the first file of the folder, which must have one. An import puts the new file at the
    // top, so this is the one that was added last.
    void ClickFileIn(int position)
    {
        const HTREEITEM file = tree->GetChildAt(tree->GetRootChildAt(position), 0);
        Click(*tree, tree->ItemRect(file, true).Center());
    }

    // Members are initialized in the order of their declaration. The path of the sound is built
    // from the editor's folder, so the editor must stay above it.
    OpenEditor editor;
    TreeListCtrl* tree = nullptr;
    const CString sound = editor.folder.path + "\\Music.WAV";
};

TEST_F(LibraryPage, SavesEveryChangeAndAddsFilesToTheProject)
{
    ASSERT_TRUE((TestClip{.options = "-vn"}.Write(sound)));
    // No row is selected yet, so the import has no folder for the files and only tells the user
    // so.
    editor.PageCommand(ID_IMPORT_MEDIA);
    EXPECT_THAT(editor.TakeMessages(), HasSubstr("Please select an item."));
    ClickFolder(1);
    editor.chosenFiles = {sound};
    editor.PageCommand(ID_IMPORT_MEDIA);
    ClickFileIn(1);
    // The dialog runs while the command is being carried out, so its steps must be registered
    // before the command is sent.
    editor.WhenDialogOpens([](CWnd& dialog) {
        // The spaces at both ends must be missing from the stored name, while "ü" and the Chinese
        // characters must survive the text box and the file.
        dialog.SetItemText(IDC_NEW_NAME, " Musik für 介绍 ");
        TakePicture(dialog, "rename");
        EXPECT_EQ(LayoutFaults(dialog), "");
        dialog.Send(WM_COMMAND, IDOK);
    });
    editor.PageCommand(ID_RENAME_LIBRARY_ITEM);
    EXPECT_EQ(Stored(), "Video[] Audio[Musik für 介绍] Image[]");
    TakePicture(editor.Window(), "media-library");

    // The chosen name has no extension; the export adds that of the sound, which makes it
    // copy.wav.
    editor.chosenFiles = {editor.folder.path + "\\copy"};
    editor.PageCommand(ID_EXPORT_LIBRARY_ITEM);
    EXPECT_EQ(ReadWholeFile(editor.folder.path + "\\copy.wav"), ReadWholeFile(sound));
    editor.Project().SelectTrack(1);
    editor.PageCommand(ID_ADD_TO_TIMELINE);
    WaitUntil([&] { return editor.Project().GetCurrentSequence().GetItem(1, 0) != nullptr; });

    ClickFolder(1);
    editor.PageCommand(ID_REMOVE_LIBRARY_FOLDER);
    EXPECT_THAT(editor.TakeMessages(), HasSubstr("Please empty the folder first."));
    ClickFolder(2);
    PressKey(VK_DELETE); // "No"
    EXPECT_THAT(editor.TakeMessages(), HasSubstr("Remove \"Image\" from the media library?"));
    // Image is still selected after the "No", so the same key asks once more, and now the folder
    // goes.
    editor.answers = {IDYES};
    PressKey(VK_DELETE);
    // No row reaches the lower right corner. The folder that is created next must be at the top
    // level and not inside another one, as the expected outline shows.
    Click(*tree, tree->ClientRect().BottomRight() - CPoint(20, 20));
    editor.PageCommand(ID_NEW_LIBRARY_FOLDER);
    // The views get the address of this payload, so it must live until the call returns. The file
    // goes into the new folder. It doesn't exist on the disk, which the preview reports below.
    const MediaDropPayload payload{"C:\\Tour.wqz"};
    editor.Project().NotifyViews(UWM_MEDIA_LIBRARY_CHANGED, 0, LPARAM(&payload));
    const CString whole = "Video[] Audio[Musik für 介绍] Untitled[Tour.wqz]";
    EXPECT_EQ(Stored(), whole);
    ClickFileIn(2);
    // Drops the question of the removal, so that the next check sees only what the preview says.
    editor.TakeMessages();
    editor.PageCommand(ID_PREVIEW);
    EXPECT_THAT(editor.TakeMessages(), HasSubstr("The file does not exist."));

    // The export must come first, because the import reads the file it has written. An import adds
    // to the library instead of replacing it, so the outline appears twice.
    for (const int command : {ID_EXPORT_LIBRARY, ID_IMPORT_LIBRARY}) {
        editor.chosenFiles = {editor.folder.path + "\\mine.mlb"};
        editor.PageCommand(command);
    }
    EXPECT_EQ(Stored(), whole + " " + whole);
}

TEST_F(LibraryPage, ADoubleClickAddsOnlyTheFileUnderTheMouse)
{
    ASSERT_TRUE((TestClip{.options = "-vn"}.Write(sound)));
    ClickFolder(1);
    editor.chosenFiles = {sound};
    editor.PageCommand(ID_IMPORT_MEDIA);
    ClickFileIn(1);
    const CRect folder = tree->ItemRect(tree->GetRootChildAt(1), true),
                file = tree->ItemRect(tree->GetChildAt(tree->GetRootChildAt(1), 0), true);
    // The file is selected when the double click comes, and it must not be added just for that.
    // The rectangle covers the text, so a point a little to its left is on the picture.
    DoubleClick(*tree, {folder.left - tree->Scale(8), folder.Center().y}); // on its picture
    // Adding a file takes a moment. Without this pause, the duration could still be 0 although the
    // file was on its way.
    PumpMessages(300);
    EXPECT_EQ(editor.Project().GetDuration(), 0);
    DoubleClick(*tree, file.Center());
    EXPECT_TRUE(WaitUntil([&] { return editor.Project().GetDuration() > 0; }));
}

TEST_F(LibraryPage, FindsFilesThatWereMovedWithIt)
{
    const TestFolder drive; // The exported library lies there beside the folder of its films.
    // The folder may exist already, so the result of creating it isn't checked. A lambda that
    // returns a path can't use ASSERT_TRUE, which returns without a value.
    const auto makeFilm = [](const CString& above, const char* name) {
        CreateDirectoryW(Wide(above + "\\Films").c_str(), nullptr);
        const CString film = above + "\\Films\\" + name;
        EXPECT_TRUE(TestClip{.options = "-vn"}.Write(film));
        return film;
    };
    const CString exported = makeFilm(drive.path, "a.wav"),
                  withProduct = makeFilm(Places().writableFolder, "b.wav");
    MediaLibrary library;
    // Both entries name a folder on X: in which the films are not. The import must keep "Films"
    // and the file name, and find a.wav beside the library and b.wav in the writable folder of the
    // program.
    for (const char* name : {"a.wav", "b.wav"}) library.AddMediaItem(CString("X:\\Films\\") + name, -1);
    ASSERT_TRUE(ReplaceWholeFile(drive.path + "\\mine.mlb", library.Store()));
    editor.chosenFiles = {drive.path + "\\mine.mlb"};
    editor.PageCommand(ID_IMPORT_LIBRARY);
    for (int i = 0; i < 2; ++i) {
        // Video, Audio and Image take the rows 0 to 2, so the two imported files are in rows 3 and
        // 4.
        tree->Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(tree->GetRootChildAt(3 + i)));
        editor.PageCommand(ID_ADD_TO_TIMELINE);
        const CString& film = i == 0 ? exported : withProduct;
        EXPECT_TRUE(WaitUntil([&] {
            return std::ranges::any_of(editor.Project().GetCurrentSequence().tracks, [&](const Track& track) {
                return std::ranges::count(track.items, film, &TimelineItem::sourcePath) > 0;
            });
        })) << film
            << editor.TakeMessages();
    }
}

TEST_F(LibraryPage, NeverTakesOneFileForAnotherWithItsName)
{
    const TestFolder drive;
    MediaLibrary library;
    // Two entries are named a.wav, but the folder of the library gets just one such file, so it
    // can't be told which of them it is: both must keep their path. Only one entry is named b.wav,
    // so it takes the path of the file that was found.
    for (const char* name : {"X:\\Card 1\\a.wav", "X:\\Card 2\\a.wav", "X:\\Card 2\\b.wav"}) {
        library.AddMediaItem(name, -1);
        ASSERT_TRUE(ReplaceWholeFile(drive.path + "\\" + GetFileNameOfPath(name), "sound"));
    }
    ASSERT_TRUE(ReplaceWholeFile(drive.path + "\\mine.mlb", library.Store()));
    editor.chosenFiles = {drive.path + "\\mine.mlb"};
    editor.PageCommand(ID_IMPORT_LIBRARY);
    MediaLibrary stored;
    stored.Append(*ReadWholeFile(MediaLibraryPanel::LibraryPath()));
    const auto has = [&](const CString& path) {
        return std::ranges::count(stored.entries, path, &MediaLibraryRecord::path) == 1;
    };
    EXPECT_TRUE(has("X:\\Card 1\\a.wav") && has("X:\\Card 2\\a.wav"));
    EXPECT_TRUE(has(drive.path + "\\b.wav"));
}

TEST_F(LibraryPage, AsksBeforeADownloadedOneLeadsToOtherComputers)
{
    const CString sent = editor.folder.path + "\\sent.mlb";
    MediaLibrary library;
    library.AddMediaItem("\\\\films.invalid\\share\\Tour.mp4", -1);
    // Windows marks a downloaded file with this stream, in which zone 3 is the internet. It
    // belongs to the library file, which must therefore be written first. The text has 14 + 2 + 8
    // = 24 bytes.
    ASSERT_TRUE(ReplaceWholeFile(sent, library.Store()) &&
                WriteFileAt(sent + ":Zone.Identifier", "[ZoneTransfer]\r\nZoneId=3", 24, 0));
    // "No" must come first: once the film has been imported, the outline ends with it whatever the
    // answer is.
    for (const int answer : {IDNO, IDYES}) {
        editor.answers = {answer};
        editor.chosenFiles = {sent};
        editor.PageCommand(ID_IMPORT_LIBRARY);
        EXPECT_THAT(editor.TakeMessages(), HasSubstr("films.invalid"));
        EXPECT_EQ(Stored().ends_with("Tour.mp4"), answer == IDYES);
    }
}

TEST_F(LibraryPage, ImportsSeveralTimesIntoTheSameFolder)
{
    // The folder is clicked only once, so it must remain the target after each import, although a
    // new file has appeared in it.
    ClickFolder(0);
    for (const char* name : {"a.mp4", "b.mp4", "c.mp4"}) {
        editor.chosenFiles = {CString("C:\\") + name};
        editor.PageCommand(ID_IMPORT_MEDIA);
    }
    EXPECT_EQ(editor.TakeMessages(), "");
    EXPECT_EQ(Stored(), "Video[c.mp4 b.mp4 a.mp4] Audio[] Image[]");
}

TEST_F(LibraryPage, ListsAFileOnceAndIsClearedOutWithoutClicks)
{
    // The second b.mp4 must neither be listed again nor move to the top. The same files may still
    // be in another folder.
    for (const int folder : {0, 1})
        for (const char* name : {"a.mp4", "b.mp4", "c.mp4", "b.mp4"}) {
            ClickFolder(folder);
            editor.chosenFiles = {CString("C:\\") + name};
            editor.PageCommand(ID_IMPORT_MEDIA);
        }
    EXPECT_EQ(Stored(), "Video[c.mp4 b.mp4 a.mp4] Audio[c.mp4 b.mp4 a.mp4] Image[]");
    // The files are c, b, a, so position 1 is b. After each removal the selection moves on by
    // itself: from b to a, from there to c, then to the empty folder, which the fourth key press
    // removes.
    Click(*tree, tree->ItemRect(tree->GetChildAt(tree->GetRootChildAt(0), 1), true).Center());
    for (const char* left : {"Video[c.mp4 a.mp4] Audio", "Video[c.mp4] Audio", "Video[] Audio", "Audio"}) {
        editor.answers = {IDYES};
        PressKey(VK_DELETE);
        EXPECT_EQ(Stored(), CString(left) + "[c.mp4 b.mp4 a.mp4] Image[]");
    }
}

TEST_F(LibraryPage, ReportsAFailedSaveAndKeepsTheOldContent)
{
    editor.PageCommand(ID_NEW_LIBRARY_FOLDER);
    {
        // Sharing mode 0 keeps everyone else from opening the file, so the save fails. The block
        // ends before Stored is called, which could not read the file either.
        const CHandle held = OpenFileHandle(MediaLibraryPanel::LibraryPath(), GENERIC_READ, 0, OPEN_EXISTING);
        editor.PageCommand(ID_REMOVE_LIBRARY_FOLDER);
        EXPECT_THAT(editor.TakeMessages(), HasSubstr("could not be saved"));
    }
    // The removal is taken back in the tree, so that the page and the file agree again.
    EXPECT_EQ(GetRootItemText(*tree, 3, 0), "Untitled");
    EXPECT_EQ(Stored(), "Video[] Audio[] Image[] Untitled[]");
}

TEST_F(LibraryPage, DoesntWaitForItsFile)
{
    HeldFolder disk(MediaLibraryPanel::LibraryPath());
    CString whole = "Video[] Audio[] Image[]";
    for (int i = 0; i < 4; ++i) {
        // Without a selection, the next folder comes to the top level and not into the one that
        // was just created.
        tree->Send(TVM_SELECTITEM, TVGN_CARET, 0);
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        editor.PageCommand(ID_NEW_LIBRARY_FOLDER);
        EXPECT_EQ(GetRootItemText(*tree, 3 + i, 0), "Untitled");
        whole += " Untitled[]";
    }
    disk.Release();
    // The writes go on in released threads after the user has cancelled the wait. The file has its
    // final content only when these have ended.
    CThread::JoinReleased(INFINITE);
    EXPECT_EQ(Stored(), whole) << "the last change is written last";
}

TEST_F(LibraryPage, TellsLaterThatItCouldNotBeSaved)
{
    // This save succeeds, so the file exists when it is made read-only below.
    editor.PageCommand(ID_NEW_LIBRARY_FOLDER);
    {
        const HeldFolder disk(MediaLibraryPanel::LibraryPath());
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        editor.PageCommand(ID_NEW_LIBRARY_FOLDER);
        EXPECT_EQ(editor.TakeMessages(), "");
        // The second save is still waiting for the disk. It meets the read-only file when the
        // block ends, long after the command has returned.
        SetFileAttributesW(Wide(MediaLibraryPanel::LibraryPath()).c_str(), FILE_ATTRIBUTE_READONLY);
    }
    CString messages;
    // TakeMessages empties the list, so the texts are collected over the rounds of the wait.
    EXPECT_TRUE(WaitUntil([&] { return !(messages += editor.TakeMessages()).empty(); }));
    EXPECT_THAT(messages, HasSubstr("could not be saved"));
    SetFileAttributesW(Wide(MediaLibraryPanel::LibraryPath()).c_str(), FILE_ATTRIBUTE_NORMAL);
}

TEST_F(LibraryPage, AnExportThatIsCancelledKeepsTheOldFile)
{
    const TestFolder target;
    const CString path = target.path + "\\old.mlb";
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    editor.chosenFiles = {path};
    {
        const HeldFolder disk(target.path);
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        editor.PageCommand(ID_EXPORT_LIBRARY);
    }
    CThread::JoinReleased(INFINITE);
    EXPECT_EQ(ReadWholeFile(path), "old");
    // A single file means that the cancelled export has left no temporary one beside the old
    // library.
    EXPECT_THAT(ListFilesInFolder(target.path), SizeIs(1));
    EXPECT_EQ(editor.TakeMessages(), "");
}

TEST_F(LibraryPage, DoesntWaitForTheTargetOfAnExport)
{
    ASSERT_TRUE((TestClip{.options = "-vn"}.Write(sound)));
    ClickFolder(1);
    editor.chosenFiles = {sound};
    editor.PageCommand(ID_IMPORT_MEDIA);
    ClickFileIn(1);
    const TestFolder target;
    editor.chosenFiles = {target.path + "\\copy.wav"};
    {
        const HeldFolder disk(target.path);
        WhenItTakesLong([](ProgressDialog& progress) {
            // The picture must be taken before the job is cancelled, as the window closes then.
            TakePicture(progress, "saving");
            progress.job->isCancelled = true;
        });
        editor.PageCommand(ID_EXPORT_LIBRARY_ITEM);
    }
    CThread::JoinReleased(INFINITE);
    EXPECT_THAT(ListFilesInFolder(target.path, "~*"), IsEmpty()) << "nothing unfinished";
    EXPECT_EQ(editor.TakeMessages(), "");
}

TEST(MediaLibraryFile, IsReadAgainBeforeAChangeIfItWasInUse)
{
    OpenEditor editor;
    const CString path = MediaLibraryPanel::LibraryPath();
    MediaLibrary library;
    library.AddFolder("Mine");
    ASSERT_TRUE(ReplaceWholeFile(path, library.Store()));
    MediaLibraryPanel page(editor.Window().TaskPane());
    {
        // The page reads the library when it is created and can't open it then. The handle is
        // closed before the page is shown, so a later attempt can succeed.
        const CHandle inUse = OpenFileHandle(path, GENERIC_READ, 0, OPEN_EXISTING);
        ASSERT_TRUE(page.Create(editor.Window()));
    }
    page.Show();
    WaitUntil([&] { return editor.TakeMessages() == "The media library could not be read:\n" + path; });
    // The page hasn't read "Mine" yet, so saving a new folder right away would overwrite it. If
    // the user cancels the second reading, nothing may change; if the reading succeeds, the folder
    // is added to what was in the file. The cancelled round must come first, because the other one
    // leaves "Untitled" behind.
    for (const bool waits : {false, true}) {
        HeldFolder disk(path);
        WhenItTakesLong([&](ProgressDialog& progress) {
            if (waits)
                disk.Release();
            else
                progress.job->isCancelled = true;
        });
        page.Send(WM_COMMAND, ID_NEW_LIBRARY_FOLDER);
        disk.Release();
        EXPECT_EQ(Stored(), waits ? "Mine[] Untitled[]" : "Mine[]");
    }
}

TEST(AudioItemProperties, ApplyAfterOkAndCanBeUndone)
{
    OpenEditor editor;
    const CString sound = editor.folder.path + "\\Music.wav";
    ASSERT_TRUE((TestClip{.options = "-vn"}.Write(sound)));
    TimelineProject& project = editor.Project();
    project.SelectTrack(1);
    project.DropMedia(sound);
    ASSERT_TRUE(WaitUntil([&] { return project.GetCurrentSequence().GetItem(1, 0) != nullptr; }));
    // Opens the dialog for the sound, moves the control with the focus to its end and closes the
    // dialog with the given button. The volume it returns stays 100 after Cancel and is 200 after
    // OK, and one undo brings the 100 back.
    const auto volumeAfter = [&](int button) {
        project.Select({.kind = ElementKind::Item, .index = 0, .track = 1});
        editor.WhenDialogOpens([=](CWnd& dialog) {
            PressKey(VK_END);
            TakePicture(dialog, "audio-item-properties");
            EXPECT_EQ(LayoutFaults(dialog), "");
            Click(dialog.Item(button));
        });
        FindChild<TimelineWindow>(editor.Window())->Send(WM_COMMAND, ID_CLIP_EDIT);
        return project.GetCurrentSequence().GetItem(1, 0)->audioLevels.volume;
    };
    EXPECT_EQ(volumeAfter(IDC_AUDIO_ITEM_CANCEL), 100);
    EXPECT_EQ(volumeAfter(IDC_AUDIO_ITEM_OK), 200);
    project.Undo();
    EXPECT_EQ(project.GetCurrentSequence().GetItem(1, 0)->audioLevels.volume, 100);
}

} // namespace
