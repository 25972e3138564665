// Works with the real programs while other programs hold their files, as on a user's computer.
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/app/resource.h"
#include "editor/production/resource.h"
#include "editor/timeline/resource.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "recfile/recordinginfo.h"
#include "tests/e2e/editing.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/input.h"
#include "tests/support/otherprogram.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"

namespace {

// Opens a project with two clips and one caption in a running editor. The files are complete
// before the editor starts, and the constructor waits for the title, so that a test can take hold
// of the project at once.
struct HeldProject : testing::Test
{
    HeldProject()
    {
        EXPECT_TRUE(TestClip{.seconds = 60}.Write(film));
        ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Text})};
        // Both clips use the same film, from 0 to 2000 and from 2000 to 60000 ms. The caption at
        // 3000 lies over the second one, so it outlives the deletion of the first.
        content.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 2000, film),
                                            Clip(ItemKind::Video, 2000, 58000, film)};
        content.captions = {{3000, 500, {.text = "Later"}}};
        EXPECT_EQ(ProjectFiles(project).Write(content, {}, AllParts), ProjectFiles::Written);
        editor.emplace(product);
        editor->Answer(ID_OPEN_PROJECT);
        editor->ChooseFile(project);
        WaitForTitle("Lesson - ");
    }

    // GetLastActivePopup returns the window itself as long as it has no popup.
    bool ShowsMessage() const { return GetLastActivePopup(editor->Window()) != editor->Window(); }
    // Changes the clips and the caption.
    void DeleteFirstClip() const
    {
        SelectClip(*editor, 0, 1000);
        editor->Press(IDC_TOOL_DELETE);
    }

    // The paths are built from product, so it must be declared first. The editor comes last and is
    // therefore destroyed first.
    const Installation product;
    const CString folder = product.folder.path + "\\Lesson", project = folder + "\\Lesson.umproj",
                  film = product.folder.path + "\\film.mp4";
    std::optional<RunningEditor> editor;
};

} // namespace

TEST_F(HeldProject, IsSavedAsSoonAsTheOtherProgramAllowsIt)
{
    for (const char* sharing : {Sharing::CloudFolder, Sharing::Player, Sharing::Nothing}) {
        SCOPED_TRACE(sharing);
        OtherProgram other = OtherProgram::Holding(project, sharing, 3000);
        const OtherProgram scanner = OtherProgram::Scanning(folder, Sharing::Player, 100);
        DeleteFirstClip();
        // Two pairs of steps end where they began, with the first clip deleted, so one clip is
        // left for the wait below.
        for (const int command : {ID_UNDO, ID_REDO, ID_UNDO, ID_REDO}) {
            editor->Command(command);
            // The call returns 0 if the window's thread is too busy to answer within 2000 ms, for
            // example because it waits for the held file.
            EXPECT_TRUE(SendMessageTimeoutW(editor->Window(), WM_NULL, 0, 0, SMTO_NORMAL, 2000, nullptr));
        }
        WaitForClips(project, 0, 1);
        EXPECT_FALSE(ShowsMessage());
        // Brings back both clips, which the next round needs at its start.
        editor->Command(ID_UNDO);
        WaitForClips(project, 0, 2);
        EXPECT_FALSE(ShowsMessage());
    }
}

TEST_F(HeldProject, IsNotLeftByAHastyKeyIfItCannotBeSaved)
{
    OtherProgram player = OtherProgram::Holding(project, Sharing::Player);
    DeleteFirstClip();
    WaitUntil("the message", [&] { return ShowsMessage(); });
    TakePicture(editor->Dialog(), "editor-unsaved");
    editor->Answer(IDC_MESSAGE_FIRST);
    editor->Press(ID_EXIT);
    TakePicture(editor->Dialog(), "editor-exit");
    editor->Answer(IDC_MESSAGE_FIRST);
    const HWND question = editor->Dialog();
    TakePicture(question, "editor-leave-unsaved");
    // The focus belongs to the editor's thread, so GetFocus would not tell it here. The
    // structure's size must be set before the call.
    GUITHREADINFO thread{sizeof thread};
    GetGUIThreadInfo(GetWindowThreadProcessId(question, nullptr), &thread);
    // A key pressed in haste goes to the focused button, which must be the one that keeps the
    // editor open.
    EXPECT_EQ(GetDlgCtrlID(thread.hwndFocus), IDC_MESSAGE_SECOND);
    editor->Answer(IDC_MESSAGE_SECOND);
    EXPECT_TRUE(editor->IsRunning());
    // No command follows, so the editor itself has to try again once the file is free.
    player.End();
    WaitForClips(project, 0, 1);
    EXPECT_EQ(editor->Exit(), 0);
}

TEST_F(HeldProject, IsKeptBesideTheVersionOfAnotherComputer)
{
    ProjectContent theirs = SavedProject(project).content;
    theirs.captions[0].style.text = "Theirs";
    // Plays the other computer. It reads the project first and then replaces only the captions,
    // while the editor still holds its own state.
    ProjectFiles other(project);
    std::vector<ClipboxRecord> clips;
    ProjectContent read;
    ASSERT_TRUE(other.Read(read, clips).opened);
    ASSERT_EQ(other.Write(theirs, clips, PartCaptions), ProjectFiles::Written);
    DeleteFirstClip();
    WaitUntil("the message", [&] { return ShowsMessage(); });
    TakePicture(editor->Dialog(), "editor-two-versions");
    editor->Answer(IDC_MESSAGE_FIRST);
    // The other version stays as written. The editor's own goes to a numbered file, with one clip
    // and the old caption, and the title shows that work continues there.
    EXPECT_TRUE(SavedProject(project).content == theirs);
    const CString ours = folder + "\\Lesson (2).umproj";
    WaitForClips(ours, 0, 1);
    EXPECT_EQ(SavedProject(ours).content.captions.at(0).style.text, "Later");
    WaitForTitle("Lesson (2) - ");
    EXPECT_EQ(editor->Exit(), 0);
}

TEST_F(HeldProject, BecomesAFilmBesideOneThatIsPlayed)
{
    editor->Command(ID_PRODUCE_AND_SHARE);
    const HWND wizard = editor->Dialog();
    Press(wizard, IDC_WIZARD_NEXT);
    SendMessageW(WaitForControl(wizard, IDC_OUTPUT_NAME), WM_SETTEXT, 0, LPARAM(L"Lesson"));
    wchar_t target[1024] = {};
    SendMessageW(WaitForControl(wizard, IDC_SAVE_TO), WM_GETTEXT, std::size(target), LPARAM(target));
    const CString path = Narrow(target) + "\\Lesson.wqn";
    Press(wizard, IDC_WIZARD_NEXT);
    const HWND start = WaitForControl(wizard, IDC_START_PRODUCTION);
    ASSERT_TRUE(ReplaceWholeFile(path, "older"));
    Click(start);
    // The unfinished film may be a file in Temp or a second one beside the older film. The older
    // one is held only after that, when production is under way.
    WaitUntil("the new film to grow", [&] {
        return !ListFilesInFolder(product.path + "\\Temp").empty() ||
               ListFilesInFolder(GetFolderOfPath(path)).size() > 1;
    });
    const OtherProgram player = OtherProgram::Holding(path, Sharing::Player);
    // A modal message disables its owner, so a disabled wizard tells that one is open.
    WaitUntil("the message", [&] { return !IsWindowEnabled(wizard); });
    TakePicture(GetDesktopWindow(), "editor-film-kept");
    EXPECT_EQ(ReadWholeFile(path), "older");
    EXPECT_EQ(GetRecordingDuration(NumberedPath(path, 2)), 60'000);
}
