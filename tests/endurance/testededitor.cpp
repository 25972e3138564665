/*
 * Runs the editor on a prepared project and brings it back to the same state between tests. The
 * constructor builds the content once, and Start writes it to disk before it launches the editor.
 * Restore tries the cheaper way without a restart: it stops playing, undoes at most one change and
 * compares the saved project with that content. Start and Restore both end in TakePlace, which
 * selects the clip and sets the play head, so that recorded steps find the same view again.
 */
#include "tests/editor/additems.h"
#include "tests/endurance/testededitor.h"

#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "editor/app/resource.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/resource.h"
#include "editor/production/resource.h"
#include "editor/project/content/recordid.h"
#include "editor/project/mediaimport.h"
#include "editor/project/timelineproject.h"
#include "editor/timeline/resource.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "media/engine/libraries.h"
#include "tests/support/input.h"

namespace {

// FullContent inserts the effect, caption, callout and cursor effect with the play position one
// second before this time. The play head and the right clicks of MenuPlaces then aim at the part
// where they are.
constexpr int64_t BusiestMs = 2000;

ProjectContent FullContent(const std::vector<ClipboxRecord>& clips)
{
    TimelineProject project;
    project.New({});
    // A clip starts at the duration reached so far, so the clips follow one another. Music goes to
    // track 1 and everything else to track 0.
    for (const ClipboxRecord& clip : clips)
        AddItemsAt(project, clip.path.ends_with(".mp3") ? 1 : 0, project.GetDuration(),
                   BuildItemsFromMedia(clip.path));
    project.Change([](ProjectContent& content) {
        content.sequence.tracks[0].items.at(0).itemTransition = {"Wipe", 3, 1000};
    });
    project.SetPlayPosition(BusiestMs - 1000);
    project.SelectTrack(0);
    project.AddEffectAtPosition(0, "Zoom");
    project.AddMarkerAtPosition();
    project.InsertCaptionItem({.durationMs = 4000, .style{.text = "A caption"}});
    project.InsertCalloutItem({.durationMs = 4000,
                               .name = "Box",
                               .shapeKey = "BB6B64E4_A71A_4CC6_B78C_8462F47C7697",
                               .text = "Here"});
    project.InsertCursorEffectItem({.decoration{3, 0xFF}});
    project.SetPlayPosition(project.GetDuration() - 1000);
    project.InsertQuizItem({.name = "Check", .questions{{.text = "Why?", .answers{{"So"}, {"Thus"}}}}});
    return project.Content();
}

} // namespace

TestedEditor::TestedEditor(State state) : state(state)
{
    // The libraries have to be ready before FullContent builds items from the media files.
    InitFFmpegLibraries(product.path);
    // The clips have to be complete before the content is built from them below. The empty state
    // has none.
    if (state != Empty)
        for (const char* name : {"My first recording.wqz", "Intro.mp4", "Outro.png", "Music.mp3"})
            clips.push_back({NewRecordId(), product.path + "\\Datas\\samples\\" + name});
    content = state == Empty ? TimelineProject().Content() : FullContent(clips);
}

std::unique_ptr<Program> TestedEditor::Start()
{
    EXPECT_EQ(ProjectFiles(project).Write(content, clips, AllParts), ProjectFiles::Written);
    // The content is replaced by what loading returns. Restore compares with loaded projects, so
    // anything that saving and loading alter would otherwise look like a change made by the test.
    content = SavedProject(project).content;
    CreateDirectoryW(WidePath(product.path + "\\Proj").c_str(), nullptr);
    EXPECT_TRUE(WriteTextToFile(product.path + "\\Proj\\lstprj.dat", project));
    WriteProfileInt(product.path + "\\LogConfig.dat", "LogConfig", "ShowWelcome", 1);
    // The last editor may have been killed during a recording. Otherwise, this one would tell so at some time
    // after its start.
    WriteProfileInt(product.path + "\\LogConfig.dat", "Recorder", "IsOpen", 0);
    for (const CString& name : ListFilesInFolder(product.path + "\\Recordings", "*.unfinished"))
        DeleteFileW(WidePath(product.path + "\\Recordings\\" + name).c_str());
    // The project, the list of projects and the settings are written before this, so that the
    // editor finds them when it starts.
    auto editor = std::make_unique<RunningEditor>(product);
    editor->Answer(ID_RECENT_PROJECT);
    WaitForTitle("Lesson - ");
    // The editor is passed along because it isn't handed over to the caller until this method
    // returns.
    TakePlace(*editor);
    return editor;
}

// Returns false if the editor isn't in its known state again: another title, a window that isn't
// maximized, a project that one undo doesn't repair, or a main window that is disabled, as it is
// behind a modal dialog.
bool TestedEditor::Restore()
{
    if (!WindowText(MainWindow()).starts_with("Lesson - ") || !IsZoomed(MainWindow())) return false;
    Ask(MainWindow(), WM_COMMAND, ID_STOP_PLAYING, 0);
    // The editor saves on a worker thread.
    const auto isSaved = [&] {
        // Up to 50 looks with pauses of 10 ms give the worker about half a second. The clip box is
        // compared as well as the content, since a test may change either.
        for (int tries = 0; tries < 50; ++tries, Sleep(10))
            if (const SavedProject saved(project); saved.content == content && saved.clipBox == clips)
                return true;
        return false;
    };
    if (!isSaved()) Ask(MainWindow(), WM_COMMAND, ID_UNDO, 0);
    if (!isSaved() || !IsWindowEnabled(MainWindow())) return false;
    TakePlace(Editor());
    return true;
}

void TestedEditor::TakePlace(const RunningEditor& editor)
{
    // The view is set up anew, so Prepare has to click the quiz tree again.
    isQuizChosen = false;
    Ask(editor.Window(), WM_COMMAND, ID_VIEW_CLIPBOX, 0);
    if (state == Empty) return;
    SelectClip(editor, 0, 8000);
    MovePlayHead(editor, BusiestMs);
    // The same command starts and pauses, so playing must have stopped before. Restore takes care
    // of that.
    if (state == Playing) Ask(editor.Window(), WM_COMMAND, ID_PLAY_PAUSE, 0);
}

void TestedEditor::Prepare()
{
    // The front window is asked for again at the clicks below, because an earlier click may have
    // opened another one. They are also left out while a menu is open, as a click beside it would
    // close it.
    for (const HWND control : Inside(Front())) {
        // The buttons of a page need a selected row.
        if (GetDlgCtrlID(control) == IDC_RECORD_LIST && Front() == MainWindow() && Menus().empty() &&
            Ask(control, LVM_GETSELECTEDCOUNT, 0, 0) == 0)
            Click(control, {60, 32});
        // The exchange stands last in the condition, so the flag is set only when the click really
        // follows. Later calls then leave the choice in the tree alone.
        if (GetDlgCtrlID(control) == IDC_QUIZ_TREE && Front() == MainWindow() && Menus().empty() &&
            !std::exchange(isQuizChosen, true))
            Click(control, {80, 32});
        // No production may turn off the computer.
        if (GetDlgCtrlID(control) == IDC_ACTION_AFTER) Ask(control, CB_SETCURSEL, 0, 0);
    }
}

// Joins the contents of the files in the product's folder, so that two calls can be compared for a
// change on disk. A file that can't be read counts as empty.
CString TestedEditor::Written() const
{
    CString written;
    for (const CString& name : ListFilesInFolder(product.folder.path))
        written += ReadWholeFile(product.folder.path + "\\" + name).value_or("");
    return written;
}

std::vector<CPoint> TestedEditor::MenuPlaces() const
{
    // The points are on the screen, as the presser clicks relative to the desktop. An empty
    // project has the first two places and one more for each track it contains.
    std::vector<CPoint> places{PointOnTimeline(Editor(), 0, 8000)};
    places.push_back({40, places[0].y}); // the header of the track
    for (int track = 0; track < int(content.sequence.tracks.size()); ++track)
        places.push_back(PointOnTimeline(Editor(), track, BusiestMs + 500));
    return places;
}
