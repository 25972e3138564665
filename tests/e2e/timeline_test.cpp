// Records the screen, adds the recording to the timeline, and checks that the project is the same after a
// restart.
#include <gtest/gtest.h>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "editor/app/resource.h"
#include "editor/panels/resource.h"
#include "editor/project/files/sourcemark.h"
#include "editor/project/itempictures.h"
#include "editor/timeline/resource.h"
#include "spare/common/process.h"
#include "tests/editor/project/samplecontent.h"
#include "framework/file.h"
#include "tests/e2e/editing.h"
#include "tests/e2e/runningrecorder.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"

namespace {

// The tests pass this number to the recording step, and one reads it back from a recorded frame.
constexpr int ShownNumber = 4711;

// Returns -1 without a frame or if its pixels can't be copied, so the comparison in the test fails
// instead of reading invalid memory. The format has four bytes per pixel, which allows reading
// them as 32-bit values.
int NumberIn(const ImagePtr& frame)
{
    BitmapPixels pixels;
    if (!frame || !CopyBitmapPixels(*frame, PixelFormat32bppRGB, pixels)) return -1;
    return FrameNumber(reinterpret_cast<const uint32_t*>(pixels.bytes.data()), pixels.width, pixels.height);
}

} // namespace

TEST(Timeline, IsRecordedArrangedSavedAndReopened)
{
    const Installation product;
    PrepareRecorder(product);
    const CString film = product.folder.path + "\\片头 film.mp4";
    // The numbers in this film start at 100, so its frames are not mistaken for those of the
    // recording, which show 4711.
    ASSERT_TRUE((TestClip{.seconds = 3, .firstNumber = 100}.Write(film)));

    CString path;
    {
        const RunningEditor editor(product);
        RecordFromTheWelcomePage(editor, 2, [] { return ShownNumber; });
        path = editor.SaveAs(product.folder.path, "Урок");
        editor.Press(ID_ADD_TO_TIMELINE); // adds the new recording, which is selected
        WaitForClips(path, 0, 1);
        // Moves to the end, so that the film is added behind the recording. The start of the
        // second clip is checked below.
        editor.Command(ID_GO_TO_END);
        editor.Import({film});
        editor.Press(ID_ADD_TO_TIMELINE);
        WaitForClips(path, 0, 2);
        editor.Press(IDC_TOOL_UNDO);
        // Redo has an effect only after the undo is done, so each step waits for its number of
        // clips.
        WaitForClips(path, 0, 1);
        editor.Press(IDC_TOOL_REDO);
        WaitForClips(path, 0, 2);
        editor.Press(ID_SAVE_PROJECT);
        editor.Answer(IDC_MESSAGE_FIRST);
        ASSERT_EQ(editor.Exit(), 0);
    }

    const SavedProject saved(path);
    const std::vector<TimelineItem> clips = saved.Clips(0);
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_TRUE(clips[0].fromRecording);
    // Two seconds were to be recorded. The limit leaves a tenth of a second for starting and
    // stopping.
    EXPECT_GE(clips[0].lengthMs, 1900);
    EXPECT_EQ(NumberIn(GetItemFrameAt(clips[0], 1000)), ShownNumber);
    EXPECT_EQ(saved.content.sequence.videoFormat.width, RecordedRange.Width());
    EXPECT_EQ(clips[1].sourcePath, film);
    EXPECT_GE(clips[1].startMs, clips[0].EndMs());
    EXPECT_NEAR(clips[1].lengthMs, 3000, 50);
    EXPECT_EQ(saved.Clips(1).size(), 2u); // the sounds of both clips
    EXPECT_EQ(saved.clipBox.back().path, film);

    // The files are deleted, so the editor can only save what it has read.
    const RunningEditor editor(product);
    editor.Answer(ID_RECENT_PROJECT);
    // The title shows that the project is open. Only then may its files be deleted.
    WaitForTitle("Урок - ");
    for (const char* extension : {".umproj", ".clx"})
        ASSERT_TRUE(ForceDeleteFile(ProjectFiles(path).CompanionPath(extension)));
    editor.Press(ID_SAVE_PROJECT);
    editor.Answer(IDC_MESSAGE_FIRST);
    EXPECT_TRUE(SavedProject(path).content == saved.content);
    EXPECT_TRUE(SavedProject(path).clipBox == saved.clipBox);
    TakePicture(editor.Window(), "editor-reopened");
    EXPECT_EQ(editor.Exit(), 0);
}

// The recorder is ended in two ways, and the editor must take input after each. The first start
// answers the welcome page, the second one clicks in the main window. That click waits until the
// window is enabled, so it also checks the first half.
TEST(Timeline, AClosedOrKilledRecorderReenablesTheEditor)
{
    const Installation product;
    const RunningEditor editor(product);
    editor.Answer(ID_RECORD_SCREEN);
    PostMessageW(RecorderUser().Panel(), WM_CLOSE, 0, 0);
    WaitUntil("the recorder's end", [] { return !IsProcessRunning("Vestrel.exe"); });

    editor.Press(ID_RECORD_SCREEN);
    DWORD recorder = 0;
    // The editor has started the recorder, so the test has no handle of it and finds the process
    // through the panel.
    GetWindowThreadProcessId(RecorderUser().Panel(), &recorder);
    ASSERT_TRUE(TerminateProcess(CHandle(OpenProcess(PROCESS_TERMINATE, FALSE, recorder)), 1));
    editor.Answer(IDC_MESSAGE_FIRST);
    EXPECT_EQ(editor.Exit(), 0);
}

// Writes a project, deletes a clip in the editor, and makes it save again and again until it can
// be killed at a chosen moment. The project that is left must equal the content before or after
// the edit, because a mixture of files from both would equal neither.
TEST(Timeline, AnEditorThatIsKilledWhileSavingLeavesACompleteProject)
{
    const Installation product;
    const CString folder = product.folder.path + "\\Lesson", path = folder + "\\Lesson.umproj";
    const CString film = product.folder.path + "\\film.mp4";
    ASSERT_TRUE(TestClip{.seconds = 1}.Write(film));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Text, TrackType::Callout})};
    content.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 20000, film),
                                        Clip(ItemKind::Video, 20000, 20000, film)};
    for (TimelineItem& item : content.sequence.tracks[0].items) item.sourceMark = ReadSourceMark(film);
    // The caption, the callout and the marker lie behind the first clip, which is 20000 long. When
    // it is deleted, what was at 30000 should be at 10000, as is checked for the caption.
    content.captions = {{30000, 2000, {.text = "Later"}}};
    content.callouts = {{.startMs = 30000}};
    content.markers = {{30000, "Marker1"}};
    ASSERT_EQ(ProjectFiles(path).Write(content, {}, AllParts), ProjectFiles::Written);

    // Kills the editor before the first of the four files was replaced, and between the first and the last
    // one.
    for (const bool between : {false, true}) {
        const RunningEditor editor(product);
        editor.Answer(ID_OPEN_PROJECT);
        editor.ChooseFile(path);
        WaitForTitle("Lesson - ");
        SelectClip(editor, 0, 10000);
        editor.Press(IDC_TOOL_DELETE);
        WaitForClips(path, 0, 1);
        const ProjectContent edited = SavedProject(path).content;
        ASSERT_EQ(edited.captions[0].startMs, 10000);

        // The editor is suspended while the test looks at its files.
        const auto control = [&](const char* function) {
            // These functions of ntdll are not declared in the usual headers, so they are looked
            // up by name and cast to their signature.
            reinterpret_cast<LONG(NTAPI*)(HANDLE)>(GetProcAddress(GetModuleHandleW(L"ntdll"), function))(
                editor.Handle());
        };
        const auto isThere = [&](const char* name) { return FileExists(folder + name); };
        const auto isSaving = [&] { return isThere("\\~1.new") || isThere("\\~3.new"); };
        bool caught = false;
        // Alternates between undo and redo, so that there is a change to save in each step, and
        // looks up to 200 times per step for a save in progress.
        for (int step = 0; step < 1000 && !caught; ++step) {
            editor.Command(step % 2 ? ID_REDO : ID_UNDO);
            for (int look = 0; look < 200 && !caught; ++look) {
                control("NtSuspendProcess");
                // A new file disappears when it replaces the old one. In the first round ~0.new
                // must still be there: true != false. In the second it must be gone while a later
                // one is left: false != true.
                caught = isSaving() && isThere("\\~0.new") != between;
                // Once caught, the editor stays suspended, so it is killed in exactly the state
                // that was seen.
                if (!caught) control("NtResumeProcess");
            }
        }
        ASSERT_TRUE(caught);
        TerminateProcess(editor.Handle(), 1);
        // The exit code 1 comes from TerminateProcess, so the editor did not end by itself before.
        ASSERT_EQ(editor.WaitForEnd(), 1);

        const ProjectContent left = SavedProject(path).content;
        EXPECT_TRUE(left == content || left == edited) << between;
        // The next save must complete the interrupted one.
        ASSERT_EQ(ProjectFiles(path).Write(left, {}, PartMarkers), ProjectFiles::Written);
        EXPECT_TRUE(SavedProject(path).content == left) << between;
        // Restores both clips for the second round.
        ASSERT_EQ(ProjectFiles(path).Write(content, {}, AllParts), ProjectFiles::Written);
    }
}

TEST(Timeline, ItsFilesAreNotLockedForTheRecorder)
{
    const Installation product;
    PrepareRecorder(product);
    const RunningEditor editor(product);
    RecordFromTheWelcomePage(editor, 1, [] { return ShownNumber; });
    const CString project = editor.SaveAs(product.folder.path, "a");
    editor.Press(ID_ADD_TO_TIMELINE);
    WaitForClips(project, 0, 1);
    const CString recording = SavedProject(project).Clips(0).at(0).sourcePath;
    // Asks for access without sharing, which fails as long as any program has the file open.
    const auto isFree = [&] { return bool(OpenFileHandle(recording, DELETE, 0, OPEN_EXISTING)); };
    // Without this wait, the file could be free because the preview has not opened it yet, and the
    // check below would prove nothing.
    WaitUntil("the preview to hold the recording", [&] { return !isFree(); });
    editor.Press(ID_RECORD_SCREEN);
    const HWND panel = RecorderUser().Panel();
    WaitUntil("the recording to be free", isFree);
    PostMessageW(panel, WM_CLOSE, 0, 0);
    // The recorder must have ended before the installation, which is destroyed at the end of the
    // test.
    WaitUntil("the recorder's end", [] { return !IsProcessRunning("Vestrel.exe"); });
}
