// While the editor waits for a disk, the user or the recorder, nothing else may begin, because it could
// change what the waiting function works on.
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "editor/project/content/clipedits.h"
#include "editor/app/resource.h"
#include "editor/panels/captions/resource.h"
#include "editor/project/mediaimport.h"
#include "editor/timeline/resource.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/editor/panels/editorwithclips.h"
#include "tests/support/heldfile.h"
#include "tests/support/heldfolder.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

// Adds to the editor with two clips a burst of input that the tests send from inside
// WhenItTakesLong, while the command under test hasn't returned yet. A command that slipped
// through would show as a change of the content.
class WaitingEditor : public EditorWithClips
{
protected:
    // Does what an impatient user does. The keys go to the progress window.
    void UseEverything()
    {
        for (const WORD key : {'Z', 'Y', 'X', 'V'}) PressKey(key, VK_CONTROL);
        for (const int command : {ID_UNDO, ID_NEW_PROJECT, ID_ADD_MARKER, ID_CLIP_REMOVE}) Command(command);
        timeline.Send(WM_COMMAND, IDC_TOOL_DELETE);
    }

    // Initialized after the base class, whose window must contain a timeline by then, as the
    // result is dereferenced.
    TimelineWindow& timeline = *Find<TimelineWindow>(Window());
};

TEST_F(WaitingEditor, CommandsHaveNoEffectWhileADiskIsSlow)
{
    Project().Select({ElementKind::Item, 0, 0});
    SetFocus(timeline);
    const ProjectContent before = Project().Content();
    CString title;
    HeldFolder disk(folder.path + "\\quarters.bmp");
    WhenItTakesLong([&](ProgressDialog&) {
        UseEverything();
        EXPECT_EQ(Project().Content(), before);
        // The clip's dialog can open as soon as the disk is released, so its handler must be in
        // place before that. A title that stays empty would show that the command was lost while
        // it waited.
        WhenDialogOpens([&](CWnd& dialog) {
            title = dialog.GetText();
            dialog.Send(WM_COMMAND, IDCANCEL);
        });
        disk.Release();
    });
    timeline.Run(ID_CLIP_EDIT);
    EXPECT_NE(title, "");
    EXPECT_EQ(Project().Content(), before);
    EXPECT_EQ(TakeMessages(), "");
}

// Each command first waits for a disk. The user is impatient, and then the command does its work.
TEST_F(WaitingEditor, EveryWaitingCommandDoesItsWorkAndNothingElse)
{
    const CString voice = folder.path + "\\voice.wav", target = folder.path + "\\Slow disk",
                  texts = target + "\\texts.srt", later = target + "\\later.srt",
                  other = target + "\\Other\\Other.umproj", recording = target + "\\clip.wqz";
    ASSERT_TRUE((TestClip{.seconds = 1, .options = "-vn"}.Write(voice)));
    CreateDirectoryW(Wide(target).c_str(), nullptr);
    ASSERT_TRUE(TestRecording{}.Write(recording));
    // The files and the content must be ready before a HeldFolder holds the target. The sound and
    // the caption give the exports something to write.
    Project().Change([&](ProjectContent& content) {
        content.sequence.tracks[1].items = BuildItemsFromMedia(voice);
        content.captions = {{.durationMs = 2000, .style = {.text = "spoken"}}};
    });
    ASSERT_TRUE(ReplaceWholeFile(later, "1\n00:00:03,000 --> 00:00:04,000\nlater"));
    TimelineProject stored;
    stored.New(other);
    // One marker tells this project from the open one, which has none.
    stored.AddMarkerAtPosition();
    ASSERT_TRUE(stored.FinishSaving());
    const ProjectContent content = Project().Content();
    const auto isUnchanged = [&] { return Project().Content() == content; };
    const auto onPage = [this](PageNumber page, int command) {
        // Copies the page and the command, because the function runs after onPage has returned.
        return [=, this] {
            Window().TaskPane().ChoosePage(page);
            PageCommand(command);
        };
    };
    const auto inWindow = [this](int command) { return [=, this] { Command(command); }; };
    // The order matters: the other rows must leave the content as it was, and opening another
    // project replaces it, so that row is last. The import makes 1 + 1 = 2 captions, and its check
    // takes the new one back with Undo.
    const struct
    {
        const char* name;
        CString chosen;
        std::function<void()> start;
        std::function<bool()> isDone;
    } commands[]{
        {"the sound is exported", target + "\\film.mp3", inWindow(ID_EXPORT_AUDIO),
         [&] { return isUnchanged() && ClickTimes(target + "\\film.mp3").size() == 1; }},
        {"the frame is exported", target + "\\frame.bmp", inWindow(ID_EXPORT_FRAME),
         [&] { return isUnchanged() && GetFileSizeByName(target + "\\frame.bmp") > 0; }},
        {"captions are exported", texts, onPage(PageNumber::Captions, ID_EXPORT_CAPTIONS),
         [&] { return isUnchanged() && ReadTextFile(texts).find("spoken") != CString::npos; }},
        {"captions are imported", later, onPage(PageNumber::Captions, ID_IMPORT_CAPTIONS),
         [&] { return Project().Content().captions.size() == 2 && Project().Undo() && isUnchanged(); }},
        {"a recording is added to the clip box", recording, inWindow(ID_IMPORT_RECORDINGS),
         [&] { return isUnchanged() && Project().ClipBox().size() == 1; }},
        {"the project is saved elsewhere", target + "\\Copy.umproj", inWindow(ID_SAVE_PROJECT_AS),
         [&] { return isUnchanged() && Reopened() == content; }},
        {"another project is opened", other, inWindow(ID_OPEN_PROJECT),
         [&] { return Project().Files().Path() == other && Project().Content().markers.size() == 1; }}};
    for (const auto& [name, chosen, start, isDone] : commands) {
        SetFocus(timeline);
        bool hasWaited = false;
        HeldFolder disk(target);
        WhenItTakesLong([&](ProgressDialog&) {
            hasWaited = true;
            UseEverything();
            EXPECT_TRUE(isUnchanged()) << name;
            disk.Release();
        });
        chosenFiles = {chosen};
        start();
        // Without a wait, isDone isn't called, and an imported caption would then stay in the
        // content for the next rows.
        EXPECT_TRUE(hasWaited && isDone()) << name;
        EXPECT_EQ(TakeMessages(), "") << name;
    }
}

// UseEverything would undo the marker, add a second one or remove a clip. One marker and two clips
// in the saved file show that none of this reached it.
TEST_F(WaitingEditor, SaveAsWritesWhatTheUserHasSeen)
{
    Project().AddMarkerAtPosition();
    // The chosen Copy.umproj gets a folder of its own name, so the project ends up as
    // Copy\Copy.umproj and the hold must be on that folder.
    const CString target = folder.path + "\\Copy";
    SetFocus(timeline);
    HeldFolder disk(target);
    WhenItTakesLong([&](ProgressDialog&) {
        UseEverything();
        disk.Release();
    });
    chosenFiles = {target + ".umproj"};
    Command(ID_SAVE_PROJECT_AS);
    EXPECT_EQ(Project().Files().Path(), target + "\\Copy.umproj");
    const ProjectContent stored = Reopened();
    EXPECT_EQ(stored.sequence.tracks[0].ItemCount(), 2);
    EXPECT_EQ(stored.markers, Project().Content().markers);
    EXPECT_EQ(stored.markers.size(), 1u);
}

// Adds a sound of which the editor asks whether it is speech before it cuts it.
void AddNarration(TimelineProject& project)
{
    project.Change([](ProjectContent& content) {
        // As long as the whole sequence, so removing a clip or inserting one between two others
        // has to cut it.
        TimelineItem narration{.itemKind = ItemKind::Audio,
                               .sourcePath = "C:\\Narration.wav",
                               .lengthMs = content.sequence.GetDuration(),
                               .sourceRangeMs = content.sequence.GetDuration()};
        AddSound(content.sequence, std::move(narration));
    });
}

TEST_F(WaitingEditor, ALateAnswerUndoesNothing)
{
    AddNarration(Project());
    Project().Select({ElementKind::Item, 0, 0});
    answers = {IDYES};
    // Runs while the question is open and changes the project behind it. The removal must then
    // work on the content as it is after the answer: one of two clips goes, and the new caption
    // stays. Content copied before the question would lose the caption.
    duringMessage = [this] {
        Project().SetPlayPosition(Project().GetDuration() - 1000);
        Project().InsertCaptionItem({.durationMs = 500, .style = {.text = "new"}});
    };
    timeline.Run(ID_CLIP_REMOVE);
    EXPECT_NE(TakeMessages(), "");
    EXPECT_EQ(FirstTrack().ItemCount(), 1);
    EXPECT_EQ(Project().Content().captions.size(), 1u);
}

TEST_F(WaitingEditor, ProducesNoFilmThatLacksAClip)
{
    const CString content = folder.path + "\\slow.mp4";
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(content));
    HeldFile disk(content);
    // The import can't finish while the file is held, so the track still has two clips, and the
    // export must refuse with a message instead of leaving the new clip out.
    Project().DropMedia(content);
    chosenFiles = {folder.path + "\\film.bmp"};
    Command(ID_EXPORT_FRAME);
    EXPECT_NE(TakeMessages(), "");
    EXPECT_FALSE(FileExists(folder.path + "\\film.bmp"));
    disk.Release();
    EXPECT_TRUE(WaitUntil([this] { return FirstTrack().ItemCount() == 3; }));
}

// The editor is hidden while the recorder is used.
TEST_F(WaitingEditor, AsksNothingWhileItIsHidden)
{
    AddNarration(Project());
    Project().SelectTrack(0);
    // The start of the second clip is in the midst of the narration, so a clip inserted here makes
    // the editor ask.
    Project().SetPlayPosition(FirstTrack().items[1].startMs);
    Window().Show(false);
    Project().DropMedia(folder.path + "\\yellow.bmp");
    // Gives the import time to go on, so that a question asked too early would be noticed.
    PumpMessages(1500);
    EXPECT_EQ(FirstTrack().ItemCount(), 2);
    EXPECT_EQ(TakeMessages(), "");
    answers = {IDNO}; // The narration isn't speech.
    Window().Show();
    EXPECT_TRUE(WaitUntil([this] { return FirstTrack().ItemCount() == 3; }));
    EXPECT_NE(TakeMessages(), "");
}

} // namespace
