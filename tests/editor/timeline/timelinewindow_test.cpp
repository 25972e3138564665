/*
 * Drives a timeline window with real mouse and key input and compares the resulting project with
 * the expected one. The fixture opens the window at a fixed scale and loads the sample content,
 * and its helpers turn a track and a time into a point on the window. A typical test loads
 * content, sets the play-head and the marks, presses a tool and then reads spans, selection and
 * collected messages. Mouse, focus, selection and play-head are shared state, so the order of the
 * steps inside a test matters. Files are imported in the background, so tests wait before they
 * look at the result.
 */
#include "tests/editor/additems.h"
#include "tests/editor/timeline/showntimeline.h"

#include <gtest/gtest.h>

#include "editor/effects/frames/effectid.h"
#include "editor/project/content/clipplaces.h"
#include "editor/project/content/filmsounds.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "editor/timeline/trackmanagerdialog.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "recfile/quiz/quizfile.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/heldfile.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

namespace {

using enum ElementKind;
// These are the track indexes of the sample content. Tests that build their own sequence use them
// only where they fit, above all Main and Sounds, and otherwise use plain numbers or local names.
// The plurals differ from the enumerators of ElementKind, such as Caption and Callout, which are
// visible here too.
constexpr int Main = 0, Sounds = 1, Captions = 2, Callouts = 3, Cursors = 4, Quizzes = 5, Overlays = 6;

// Another view, which stores the notifications that it gets.
struct Listener : CWnd
{
    // The page is in wParam for a track page but in lParam for a task page. Each message is also
    // passed on, so the window behaves as usual.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == UWM_SHOW_TRACK_PAGE) trackPages.push_back(int(wParam));
        if (message == UWM_SHOW_TASK_PAGE) taskPages.push_back(int(lParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }
    std::vector<int> trackPages, taskPages;
};

// The title lasts from 0 to 10000 ms and has no sound. The films follow up to 40000 and 60000 ms,
// and their sounds have the same times on the next track, so they start in sync. The tracks are
// filled by index, so the sequence needs at least two, first the one for pictures and then the one
// for sound.
void PutTitleAndTwoFilms(Sequence& sequence)
{
    sequence.tracks[Main].items = {Clip(ItemKind::Picture, 0, 10000, "Title.png"),
                                   Clip(ItemKind::Video, 10000, 30000),
                                   Clip(ItemKind::Video, 40000, 20000, "Next.mp4")};
    sequence.tracks[Sounds].items = {Clip(ItemKind::Audio, 10000, 30000),
                                     Clip(ItemKind::Audio, 40000, 20000, "Next.mp4")};
}

// GoogleTest makes a new object for each test, so window, project and messages start afresh. The
// constructor loads the sample content, and tests that need other tracks replace it with Load.
class Timeline : public testing::Test, protected ShownTimeline
{
protected:
    // The track area is 1200 pixels wide and shows two minutes, so a pixel is 100 ms.
    Timeline() : ShownTimeline({1354, 380}) { Load(SampleContent()); }

    // The point is in the middle of the row, moved down by lower pixels. Things that share a row
    // need this: a negative value hits a clip or a transition, and a positive one the effect in
    // the lower part of the row.
    CPoint At(int track, int64_t ms, int lower = 0) const
    {
        return CPoint(timeline.Layout().XOf(ms), timeline.Layout().Row(track).Center().y + lower);
    }
    CPoint OnRuler(int64_t ms) const
    {
        return CPoint(timeline.Layout().XOf(ms), timeline.Layout().Ruler().top + 8);
    }
    // The tooltip of a button covers the ruler and would get the next click. So this waits until it is
    // closed.
    void Press(int tool)
    {
        Click(timeline.Item(tool));
        MoveMouse(timeline, timeline.Layout().Readout().Center());
        // The mouse is already over the readout. Sending this message directly lets the button
        // know at once that the mouse has left, without waiting for Windows to report it.
        SendMessageW(timeline.Item(tool), WM_MOUSELEAVE, 0, 0);
    }
    void Command(int id) { timeline.Send(WM_COMMAND, id); }
    Spans SpansOn(int track) const { return SpansOf(project.GetCurrentSequence().tracks[track]); }
    const TimelineItem& ItemOn(int track, int index) const
    {
        return *project.GetCurrentSequence().GetItem(track, index);
    }
    // Leaves the marks and the play-head as a user would. The first click selects the clip, 8
    // pixels above the middle so that it misses an effect. Each tool then takes the time of the
    // play-head, so a ruler click must come before each press. Afterwards the play-head is at
    // outMs.
    void Mark(int track, int64_t inMs, int64_t outMs)
    {
        Click(timeline, At(track, inMs, -8));
        Click(timeline, OnRuler(inMs));
        Press(IDC_TOOL_MARK_IN);
        Click(timeline, OnRuler(outMs));
        Press(IDC_TOOL_MARK_OUT);
    }
    // The file is read in the background, so this only returns when the import has ended or the
    // wait is over. The clip goes to the current track and play position, which tests must set
    // first.
    void Drop(const CString& path)
    {
        project.DropMedia(path);
        WaitUntil([&] { return !timeline.IsImporting(); });
    }
    // The event acts where the mouse is, so MoveMouse must come first. The messages are handled
    // before this returns, so the window has seen the press before the mouse moves on.
    void RightButton(DWORD event)
    {
        mouse_event(event, 0, 0, 0, 0);
        PumpMessages();
    }
};

// A click also makes the track of the clicked row the current one, even where it hits no element.
TEST_F(Timeline, AClickSelectsTheElementUnderTheMouse)
{
    // At 40000 ms on the first track, 10 pixels below the middle is the effect, and 10 above is
    // the clip behind it. The transition is hit 2000 ms before the cut at 30000 ms. The second
    // track has a gap at 35000 ms, so a click there clears the selection. The last point is to the
    // left of the track area, where a click only chooses the track.
    const struct
    {
        int track;
        CPoint point;
        Element selected;
    } presses[]{
        {Main, At(Main, 10000), {Item, 0, Main}},
        {Main, At(Main, 28000, -12), {Transition, 0, Main}},
        {Main, At(Main, 40000, 10), {EffectEntry, 0, Main}},
        {Main, At(Main, 40000, -10), {Item, 1, Main}},
        {Sounds, At(Sounds, 35000), {}},
        {Sounds, At(Sounds, 50000), {Item, 1, Sounds}},
        {Captions, At(Captions, 25000), {Caption, 1}},
        {Callouts, At(Callouts, 20000), {Callout, 0}},
        {Cursors, At(Cursors, 50000), {CursorEffect, 1}},
        {Quizzes, At(Quizzes, 52500), {QuizItem, 0}},
        {Overlays, CPoint(60, At(Overlays, 0).y), {}},
    };
    for (const auto& [track, point, selected] : presses) {
        Click(timeline, point);
        EXPECT_EQ(project.CurrentTrackIndex(), track);
        EXPECT_EQ(project.Selection(), selected) << point.x << ", " << point.y;
    }
    // Eleven clicks have changed the selection and the current track, but nothing that belongs to
    // the film.
    EXPECT_EQ(project.Content(), SampleContent());

    // If two effects start at the same time, both can be clicked.
    project.Change([](ProjectContent& content) {
        // The type needs its global name, because the enumerator EffectEntry hides it here. A copy
        // is made first, so the source doesn't depend on the list that is about to grow.
        content.InsertEffectEntry(Main, ::EffectEntry(content.sequence.tracks[Main].effectSet.entries[0]));
    });
    // The two effects share the lower part of the row: 2 pixels above the middle is the first one,
    // and 14 below it the second.
    for (const auto& [below, index] : {std::pair(-2, 0), {14, 1}}) {
        Click(timeline, At(Main, 40000, below));
        EXPECT_EQ(project.Selection(), (Element{EffectEntry, index, Main}));
    }
}

// An effect only fills the lower part of its clip's row, and another one may cover it.
TEST_F(Timeline, EnterReachesEveryElementAtThePlayHead)
{
    project.Change([](ProjectContent& content) {
        content.InsertEffectEntry(Main, ::EffectEntry(content.sequence.tracks[Main].effectSet.entries[0]));
    });
    SetFocus(timeline);
    project.Select({Item, 1, Main});
    project.SetPlayPosition(40000);
    // Enter goes round in a circle: from the clip to the first effect, to the second, back to the
    // clip, and then to the first effect again.
    for (const Element& expected : {Element{EffectEntry, 0, Main}, Element{EffectEntry, 1, Main},
                                    Element{Item, 1, Main}, Element{EffectEntry, 0, Main}}) {
        PressKey(VK_RETURN);
        EXPECT_EQ(project.Selection(), expected);
    }
    project.Select({EffectEntry, 1, Main});
    // The keys are queued together because an open menu runs its own message loop. Escape must
    // already be waiting there, or PumpMessages wouldn't return. The selection must be the same
    // after the menu.
    for (const WORD key : {VK_APPS, VK_ESCAPE}) QueueKey(key); // opens and closes the menu
    PumpMessages();
    EXPECT_EQ(project.Selection(), (Element{EffectEntry, 1, Main}));

    // There is no clip above it.
    project.Change([](ProjectContent& content) {
        // On this track, the only clip lasts from 10000 to 30000 ms, so at 40000 ms the effect is
        // the only thing that Enter can reach.
        content.InsertEffectEntry(Overlays,
                                  ::EffectEntry(content.sequence.tracks[Main].effectSet.entries[0]));
    });
    project.SelectTrack(Overlays);
    PressKey(VK_RETURN);
    EXPECT_EQ(project.Selection(), (Element{EffectEntry, 0, Overlays}));
}

// Where the mouse is pressed decides what a drag does. Near the end of an element it changes the
// length, and elsewhere it moves the whole element by the distance of the drag.
TEST_F(Timeline, EachDragMovesOrStretchesAsOneUndoStep)
{
    // The effect is dragged by 30000 ms and so goes from 36000 to 66000 ms, where it has index 1.
    // The press at 69700 ms is 3 pixels before the end of the last clip and therefore stretches
    // it. The caption would start before 0 and stops there. The callout keeps at least 100 ms, and
    // a quiz has no length at all. The elements are named by their index after the drag.
    const struct
    {
        CPoint from, to;
        Element element;
        TimeSpan span;
    } drags[]{
        {At(Main, 10000), At(Main, 50000), {Item, 1, Main}, {25000, 55000}}, // after the second clip
        // The last one can move freely.
        {At(Main, 58000, -8), At(Main, 68000), {Item, 2, Main}, {65000, 80000}},
        {At(Main, 69700, -8), At(Main, 20000), {Item, 2, Main}, {55000, 56000}},   // at least one second
        {At(Sounds, 50000), At(Sounds, 32000), {Item, 1, Sounds}, {30000, 75000}}, // up to the next clip
        {At(Main, 40000, 10), At(Main, 70000), {EffectEntry, 1, Main}, {66000, 78000}},
        {At(Captions, 10000), At(Captions, 1000), {Caption, 0}, {0, 16000}},
        {At(Callouts, 31700), At(Callouts, 1000), {Callout, 0}, {12000, 12100}},
        {At(Cursors, 44700), At(Cursors, 34700), {CursorEffect, 0}, {5000, 35000}},
        {At(Quizzes, 52500), At(Quizzes, 42500), {QuizItem, 0}, {42000, 42000}},
    };
    for (const auto& [from, to, element, span] : drags) {
        Drag(timeline, from, to);
        EXPECT_EQ(project.Selection(), element);
        EXPECT_EQ(project.Content().SpanOf(element), span);
        // One press must restore the whole sample, although a drag consists of many mouse moves.
        // It also gives the next case the same start.
        Press(IDC_TOOL_UNDO);
        EXPECT_EQ(project.Content(), SampleContent());
    }
    // Redo brings back only the latest drag, the one that moved the quiz from 52000 to 42000 ms.
    Press(IDC_TOOL_REDO);
    EXPECT_EQ(project.Content().quizItems[0].startMs, 42000);
}

// A hand may shake while it clicks. A movement of 4 pixels, scaled to the screen, still counts as
// a click: it chooses the track but moves neither the sound nor the caption.
TEST_F(Timeline, AnUnsteadyClickMovesNothing)
{
    for (const int track : {Sounds, Captions}) {
        const CPoint from = At(track, track == Sounds ? 50000 : 10000);
        Drag(timeline, from, from + CPoint(timeline.Scale(4), 0));
        EXPECT_EQ(project.CurrentTrackIndex(), track);
    }
    EXPECT_EQ(project.Content(), SampleContent());
}

TEST_F(Timeline, EscapeAndALockedTrackPreventChanges)
{
    // Escape comes while the button is still down, so it must end the drag. The release that
    // follows must not put the clip at 48000 ms.
    MoveMouse(timeline, At(Main, 10000));
    PressMouse();
    MoveMouse(timeline, At(Main, 48000));
    TakePicture(timeline, "timeline-drag");
    PressKey(VK_ESCAPE);
    ReleaseMouse();

    Drag(timeline, At(Overlays, 20000), At(Overlays, 50000));
    PressKey(VK_DELETE);
    EXPECT_EQ(project.Content(), SampleContent());
    // The drag and the Delete key were both refused, but the user is told only once.
    EXPECT_EQ(messages, CStringArray{LoadText(IDS_TRACK_IS_LOCKED)});

    // The track is locked in the sample, so this command unlocks it. The same drag of 30000 ms now
    // moves its clip from 10000 to 40000 ms.
    Command(ID_TRACK_LOCK);
    Drag(timeline, At(Overlays, 25000), At(Overlays, 55000));
    EXPECT_EQ(SpansOn(Overlays), (Spans{{40000, 60000}}));

    // A lock isn't an undo step, and Undo doesn't remove it.
    Command(ID_TRACK_LOCK);
    // Undo takes back the drag although the lock is newer. The track remains locked, as it is in
    // the sample, so the content is equal to it again.
    project.Undo();
    EXPECT_EQ(project.Content(), SampleContent());
    Command(ID_TRACK_LOCK);
    project.Redo();
    EXPECT_EQ(SpansOn(Overlays), (Spans{{40000, 60000}}));
    // Redo repeats the move but not the lock that was set after it.
    EXPECT_FALSE(project.GetCurrentSequence().tracks[Overlays].locked);
}

// All tracks of text show the same captions.
TEST_F(Timeline, ALockedTrackProtectsItsCaptionsOnTheOthers)
{
    CString name;
    project.Change([&](ProjectContent& content) {
        // The new text track is the last one, so the indexes of the others stay valid. Its name is
        // kept because the message must say which track is in the way.
        Track& added = content.sequence.tracks[content.sequence.AddTrack(7, TrackType::Text)];
        added.locked = true;
        name = added.trackName;
    });
    const ProjectContent before = project.Content();
    Drag(timeline, At(Captions, 25000), At(Captions, 45000));
    // The caption can still be selected on the unlocked track. Only the drag and the deletion are
    // refused, and together they give a single message.
    EXPECT_EQ(project.Selection().kind, Caption);
    PressKey(VK_DELETE);
    EXPECT_EQ(project.Content(), before);
    EXPECT_EQ(messages, CStringArray{LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" + name});
}

// The clip on the first track must neither move nor change, and a sound track must not accept it.
TEST_F(Timeline, TheRightButtonCopiesToATrackOfTheSameKind)
{
    project.SelectTrack(Overlays);
    // The track is locked in the sample and would refuse the copy, so this unlocks it.
    Command(ID_TRACK_LOCK);
    for (const int target : {Sounds, Overlays}) {
        MoveMouse(timeline, At(Main, 45000, -8));
        RightButton(MOUSEEVENTF_RIGHTDOWN);
        MoveMouse(timeline, At(target, 50000));
        RightButton(MOUSEEVENTF_RIGHTUP);
    }
    EXPECT_EQ(SpansOn(Sounds), SpansOf(SampleContent().sequence.tracks[Sounds]));
    EXPECT_EQ(SpansOn(Main), SpansOf(SampleContent().sequence.tracks[Main]));
    // The clip starts at 30000 ms and is grabbed at 45000 ms. Released at 50000 ms, the copy
    // starts 5000 ms later than the original, at 35000 ms, and keeps the length of 25000 ms.
    ASSERT_EQ(SpansOn(Overlays), (Spans{{10000, 30000}, {35000, 60000}}));
    EXPECT_EQ(ItemOn(Overlays, 1).trimInMs, 1234);
    // The copy on the upper track also gets a placement of its own.
    EXPECT_FALSE(ItemOn(Overlays, 1).pictureProps.placement.IsEmpty());
}

TEST_F(Timeline, DeleteRemovesThePartBetweenTheMarks)
{
    Mark(Main, 10000, 22000);
    MoveMouseAway(); // otherwise a tooltip would appear
    TakePicture(timeline, "timeline-marks");
    Press(IDC_TOOL_DELETE);
    // The marks cut 12000 ms out of the first clip, which lasts 30000 ms. Its rest, from 22000 ms
    // of the film on, keeps 8000 ms and moves to 10000 ms. The later clips also move 12000 ms to
    // the left, so no gap is left.
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 10000}, {10000, 18000}, {18000, 43000}, {43000, 58000}}));
    EXPECT_EQ(ItemOn(Main, 1).trimInMs, 22000);
    EXPECT_EQ(project.Selection(), (Element{Item, 0, Main}));
    Press(IDC_TOOL_UNDO);
    EXPECT_EQ(project.Content(), SampleContent());
}

// After a deletion another clip might be selected. The second press of a double click must not
// delete that one as well.
TEST_F(Timeline, ADoubleClickOnDeleteRemovesOnlyOneClip)
{
    Click(timeline, At(Sounds, 50000));
    DoubleClick(timeline.Item(IDC_TOOL_DELETE), {8, 8});
    EXPECT_EQ(SpansOn(Sounds).size(), SampleContent().sequence.tracks[Sounds].items.size() - 1);
}

// The sounds of the films follow without a question, as they belong to the pictures. The question
// about the music is the only one, and its answer must outlive Undo.
TEST_F(Timeline, DeletingPicturesKeepsTheirSoundInSyncWithoutAQuestion)
{
    ProjectContent content = SampleContent();
    content.sequence = Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Audio});
    auto& tracks = content.sequence.tracks;
    PutTitleAndTwoFilms(content.sequence);
    tracks[2].items = {Clip(ItemKind::Audio, 0, 60000, "Music.mp3")};
    const struct
    {
        TimeSpan part;
        Spans sounds;
    } cases[]{
        {{20000, 25000}, {{10000, 20000}, {20000, 35000}, {35000, 55000}}},
        {{2000, 6000}, {{6000, 36000}, {36000, 56000}}}, // of the title, which has no sound
    };
    for (const auto& [part, sounds] : cases) {
        Load(content);
        Mark(Main, part.startMs, part.endMs);
        // The marks are read before the deletion, to be compared after Undo.
        const std::optional<TimeSpan> marks = timeline.commands.SelectedPart();
        Press(IDC_TOOL_DELETE);
        // The music is on another track and isn't part of a film, so the timeline asks whether it
        // is speech. The default answer is No, and the music stays whole. The exchange also
        // empties the list for the next case.
        EXPECT_EQ(std::exchange(messages, {}),
                  CStringArray{Format(LoadText(IDS_IS_SPEECH).c_str(), "Music.mp3")});
        EXPECT_EQ(SpansOn(Sounds), sounds);
        EXPECT_EQ(SpansOn(2), (Spans{{0, 60000}}));
        const Sequence& sequence = project.GetCurrentSequence();
        for (const TimelineItem& sound : sequence.tracks[Sounds].items)
            EXPECT_FALSE(IsOutOfSync(sequence, sound));
        Press(IDC_TOOL_UNDO);
        ProjectContent undone = content;
        // The answer is written into the expected content because Undo restores the clips but
        // doesn't take back what the user has said about the sound.
        SetUse(undone.sequence, undone.sequence.tracks[2].items[0].sourcePath, SoundUse::Music);
        EXPECT_EQ(project.Content(), undone) << "only the answer stays";
        EXPECT_EQ(timeline.commands.SelectedPart(), marks) << "the selection and its marks are back";
    }
}

// When dragged pictures are released, their sounds follow them.
TEST_F(Timeline, ADragMarksOnlySoundsThatWouldStayOutOfSync)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    PutTitleAndTwoFilms(content.sequence);
    Load(content);
    const struct
    {
        int track;
        int64_t toMs;
        // If the film moves, its sound will follow on release and isn't marked. If the sound
        // itself moves by 6000 ms, it lasts from 46000 to 66000 ms and is out of sync.
        bool isMarked;
    } drags[]{{Main, 20000, false}, {Sounds, 56000, true}};
    for (const auto& [track, toMs, isMarked] : drags) {
        MoveMouse(timeline, At(track, 50000));
        PressMouse();
        MoveMouse(timeline, At(track, toMs));
        // The window is painted now, or the pixel would still show the state before the drag.
        UpdateWindow(timeline);
        const COLORREF marked = TimelineColors().outOfSyncSound;
        // The pixel at 55000 ms is inside the sound in both cases, before and after the shift, and
        // 6 pixels above the lower edge of the row.
        const COLORREF shown = GetPixel(CClientDC(timeline), timeline.Layout().XOf(55000),
                                        timeline.Layout().Row(Sounds).bottom - 6);
        // A sound that is being dragged is drawn in another shade, so the expected colour depends
        // on the track that the mouse has grabbed.
        EXPECT_EQ(shown == (track == Sounds ? Shade(marked, 14) : marked), isMarked);
        PressKey(VK_ESCAPE);
        ReleaseMouse();
    }
}

// The answer is kept for the sound and holds for later edits. If the question is cancelled,
// nothing is stored and the edit doesn't take place.
TEST_F(Timeline, AsksOnceWhetherASoundIsSpeech)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    content.sequence.tracks[Main].items = {Clip(ItemKind::Video, 0, 30000),
                                           Clip(ItemKind::Video, 30000, 30000, "Next.mp4")};
    content.sequence.tracks[Sounds].items = {Clip(ItemKind::Audio, 0, 60000, "Narration.wav")};
    Load(content);
    // Makes the same cut of 5000 ms each time and returns how many messages appeared. The list is
    // cleared first, so older questions don't count.
    const auto questionsOfCut = [&] {
        messages.clear();
        Mark(Main, 10000, 15000);
        Press(IDC_TOOL_DELETE);
        return messages.size();
    };
    speechAnswer = IDCANCEL;
    EXPECT_EQ(questionsOfCut(), 1u);
    // Cancelling leaves the play-head where the second mark was set.
    EXPECT_EQ(project.PlayPosition(), 15000);
    // The import would move the pictures after 30000 ms, so the question comes again. Since it is
    // cancelled too, there must be no further message about the recording. The list still holds
    // the question of the cut, which gives two in all.
    timeline.commands.Import("Lesson.wqz", Main, 30000, {Clip(ItemKind::Video, 0, 5000, "Lesson.wqz")}, true);
    EXPECT_EQ(messages.size(), 2u) << "nothing is said about its quizzes";
    EXPECT_EQ(project.Content(), content) << "Esc cancels the edit";
    // Loading the content again also removes the answer, so each round starts with one question.
    // As speech, the narration is cut with the pictures and falls into two parts. Otherwise it
    // stays in one piece.
    for (const auto& [given, parts] : {std::pair(IDYES, 2u), {IDNO, 1u}}) {
        speechAnswer = given;
        Load(content);
        EXPECT_EQ(questionsOfCut(), 1u);
        Press(IDC_TOOL_UNDO);
        EXPECT_EQ(questionsOfCut(), 0u) << "Undo doesn't take back the answer";
        EXPECT_EQ(SpansOn(Sounds).size(), parts);
    }
}

// Each case is one edit of the pictures, after which the sounds of the films must be in sync and
// the caption must be over the same picture as before.
TEST_F(Timeline, SoundAndCaptionsFollowEveryEditThatMovesTheirPictures)
{
    const CString title = folder.path + "\\title.bmp";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Text})};
    auto& tracks = content.sequence.tracks;
    PutTitleAndTwoFilms(content.sequence);
    content.captions = {{45000, 2000, {.text = "Now"}}};
    // The play-head has to be set after the tool, because marking has moved it to 24000 ms.
    const auto pasteMarked = [&](int tool, int64_t ms) {
        Mark(Main, 20000, 24000);
        Press(tool);
        project.SetPlayPosition(ms);
        Press(IDC_TOOL_PASTE);
    };
    const struct
    {
        std::function<void()> edit;
        Spans sounds;
        // The caption starts 5000 ms after the second film. In the first case, that film moves
        // from 40000 to 10000 ms and the caption from 45000 to 15000 ms. In the third, the title
        // grows by 3000 ms and pushes the rest. A cut part is pasted at the end of the film, which
        // is 4000 ms earlier once the part has left its old place, so it lands at 56000 ms.
        int64_t captionMs;
    } cases[]{
        {[&] { Drag(timeline, At(Main, 50000), At(Main, 20000)); }, {{10000, 30000}, {30000, 60000}}, 15000},
        {[&] { Drag(timeline, At(Main, 50000), At(Main, 57000)); }, {{10000, 40000}, {47000, 67000}}, 52000},
        {[&] { Drag(timeline, At(Main, 9700), At(Main, 12700)); }, {{13000, 43000}, {43000, 63000}}, 48000},
        {[&] { pasteMarked(IDC_TOOL_CUT, 60000); },
         {{10000, 20000}, {20000, 36000}, {36000, 56000}, {56000, 60000}},
         41000},
        {[&] { pasteMarked(IDC_TOOL_COPY, 0); }, {{0, 4000}, {14000, 44000}, {44000, 64000}}, 49000},
        {[&] { Drop(title); }, {{15000, 45000}, {45000, 65000}}, 50000},
    };
    for (const auto& [edit, sounds, captionMs] : cases) {
        Load(content);
        // A picture is dropped on the current track at the play position, so both are set before
        // the edit.
        project.SelectTrack(Main);
        project.SetPlayPosition(0);
        edit();
        EXPECT_EQ(messages, CStringArray{});
        EXPECT_EQ(SpansOn(Sounds), sounds);
        const Sequence& sequence = project.GetCurrentSequence();
        for (const TimelineItem& sound : sequence.tracks[Sounds].items)
            EXPECT_FALSE(IsOutOfSync(sequence, sound));
        EXPECT_EQ(project.Content().captions[0].startMs, captionMs);
        // One press must restore pictures, sounds and caption together. This also holds for a cut
        // and its paste.
        Press(IDC_TOOL_UNDO);
        EXPECT_EQ(project.Content().captions, content.captions);
        EXPECT_EQ(SpansOn(Sounds), SpansOf(tracks[Sounds]));
        EXPECT_EQ(ItemOn(Main, SpansOn(Main).size() - 1), tracks[Main].items.back());
    }

    // The caption lasts from 58000 to 63000 ms and so reaches over the end of the pictures. The
    // title is added there, at 60000 ms, and the caption is shortened to end at that time.
    project.Change([](ProjectContent& edited) { edited.captions = {{58000, 5000}}; });
    project.SelectTrack(Main);
    project.SetPlayPosition(60000);
    Drop(title);
    EXPECT_EQ(project.Content().captions[0].durationMs, 2000); // must not cover the title
    // If only a sound is moved, nothing else has to follow, and so there is no question and no
    // warning.
    Drag(timeline, At(Sounds, 50000), At(Sounds, 57000));
    EXPECT_EQ(messages, CStringArray{});
}

// A box over a password would stay behind without a word.
TEST_F(Timeline, SaysWhatNoLongerFitsOnLockedTracks)
{
    ProjectContent content{Sequence::WithTracks(
        {TrackType::Video, TrackType::Audio, TrackType::Text, TrackType::Callout, TrackType::Audio})};
    std::vector<Track>& tracks = content.sequence.tracks;
    tracks[0].items = {Clip(ItemKind::Video, 0, 30000), Clip(ItemKind::Video, 30000, 30000, "Next.mp4")};
    tracks[1].items = {Clip(ItemKind::Audio, 30000, 30000, "Next.mp4")};
    content.callouts = {{.startMs = 40000, .durationMs = 2000, .style = {.noFill = 1}}};
    const CString warning = LoadText(IDS_LOCKED_TRACKS_STAY);
    const struct
    {
        std::vector<int> locked;
        CStringArray messages;
    } cases[]{
        {{3}, {warning + "\nTrack4"}},
        {{1}, {warning + "\nTrack2"}},
        {{1, 3}, {warning + "\nTrack2\nTrack4"}},
        {{2}, {}},
    };
    for (const auto& [locked, expected] : cases) {
        ProjectContent edited = content;
        for (const int track : locked) edited.sequence.tracks[track].locked = true;
        Load(edited);
        // The click selects the film to be deleted. Messages are cleared after it, so only those
        // of the deletion are compared.
        Click(timeline, At(0, 15000));
        messages.clear();
        Press(IDC_TOOL_DELETE);
        EXPECT_EQ(messages, expected);
    }

    // The sound of a copy needs a new track, which moves the locked one.
    ProjectContent withMusic{Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Cursor})};
    withMusic.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 30000)};
    withMusic.sequence.tracks[1].items = {Clip(ItemKind::Audio, 0, 30000),
                                          Clip(ItemKind::Audio, 30000, 60000, "Music.mp3")};
    withMusic.sequence.tracks[2].locked = true;
    withMusic.cursorEffects = {{.startMs = 10000}};
    Load(withMusic);
    Click(timeline, At(0, 15000));
    Press(IDC_TOOL_COPY);
    project.SetPlayPosition(30000);
    messages.clear();
    Press(IDC_TOOL_PASTE);
    // The copied sound would last from 30000 to 60000 ms, where the music already is. It therefore
    // gets a new track, the fourth one.
    EXPECT_EQ(project.GetCurrentSequence().TrackCount(), 4);
    EXPECT_EQ(messages, CStringArray{warning + "\nTrack3"});

    // A narration would have to be cut, but stays whole.
    tracks[1].items = {Clip(ItemKind::Audio, 0, 60000, "Narration.wav")};
    tracks[1].locked = true;
    content.callouts.clear();
    // The narration has no clip of its own among the pictures. Removing 5000 ms of the film would
    // cut it in the middle, but its track is locked, so it keeps its 60000 ms and the track is
    // named.
    Load(content);
    Click(timeline, At(0, 15000));
    Mark(0, 10000, 15000);
    messages.clear();
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(messages, CStringArray{warning + "\nTrack2"});
    EXPECT_EQ(SpansOn(1), (Spans{{0, 60000}}));
}

// The message is only shown if a blur is lost while its place in the film is not cut out by marks,
// and if the blur is over the deleted clip.
TEST_F(Timeline, SaysThatTheBlursOfADeletedClipAreGoneAndHowToKeepThem)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video})};
    content.sequence.tracks[Main].items = {Clip(ItemKind::Video, 0, 30000),
                                           Clip(ItemKind::Video, 30000, 30000, "Old.mp4")};
    content.InsertEffectEntry(
        Main, {.startMs = 35000, .effectId = EffectId::Blur, .params = DefaultEffectParams(EffectId::Blur)});
    Load(content);
    // Clicks above the middle of the row, so that the clip and not the blur is selected and
    // deleted. Marks that are already set inside that clip remain valid.
    const auto messagesOfDelete = [&](int64_t ms) {
        Click(timeline, At(Main, ms, -8));
        messages.clear();
        Press(IDC_TOOL_DELETE);
        return messages;
    };
    EXPECT_EQ(messagesOfDelete(45000), CStringArray{LoadText(IDS_BLURS_REMOVED)});
    Press(IDC_TOOL_UNDO);
    // The blur lasts from 35000 to 40000 ms and lies completely between these marks, so it goes
    // together with the pictures that it covers.
    Mark(Main, 34000, 42000);
    EXPECT_EQ(messagesOfDelete(45000), CStringArray{}) << "the pictures with the secret are gone, too";
    Press(IDC_TOOL_UNDO);

    // The new film takes the time from 30000 to 50000 ms and moves the old one, together with its
    // blur, by 20000 ms. The drag brings the blur back to 35000 ms, which is now over the new
    // film. Deleting the old film must then neither remove the blur nor warn about it.
    timeline.commands.Import("New.mp4", Main, 30000, {Clip(ItemKind::Video, 0, 20000, "New.mp4")});
    Drag(timeline, At(Main, 57000, 10), At(Main, 37000, 10));
    EXPECT_EQ(messagesOfDelete(65000), CStringArray{});
    EXPECT_EQ(ItemOn(Main, 1).sourcePath, "New.mp4");
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 30000}, {30000, 50000}}));
    EXPECT_EQ(project.Content().SpanOf({EffectEntry, 0, Main}), (TimeSpan{35000, 40000}));
}

// Captions, callouts, quizzes and a separate voice must move with the pictures, even if these
// aren't on the lowest video track.
TEST_F(Timeline, RecordsFollowTheFirstTrackThatHasClips)
{
    const CString title = folder.path + "\\title.bmp";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ProjectContent content{Sequence::WithTracks(
        {TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Text, TrackType::Callout})};
    content.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 20000), Clip(ItemKind::Video, 20000, 30000)};
    content.sequence.tracks[2].items = {Clip(ItemKind::Audio, 41000, 5000, "Voice.wav")};
    content.captions = {{40000, 2000}};
    content.callouts = {{.startMs = 40000, .durationMs = 2000}};
    content.quizItems = {{.startMs = 40000}};
    Load(content);
    project.SelectTrack(0);
    // The track with the films goes to index 1, and the empty one is now the first.
    Command(ID_TRACK_DOWN);
    const auto deleteBeginning = [&](int64_t ms) {
        Mark(1, 0, ms);
        Press(IDC_TOOL_DELETE);
    };
    // The quiz has the time of the caption and the voice starts 1000 ms later, as in the loaded
    // content, so one number is enough for three of them.
    const auto expectRecordsAt = [&](int64_t captionMs, int64_t calloutMs) {
        EXPECT_EQ(project.Content().captions[0].startMs, captionMs);
        EXPECT_EQ(project.Content().quizItems[0].startMs, captionMs);
        EXPECT_EQ(SpansOn(2)[0].startMs, captionMs + 1000);
        EXPECT_EQ(project.Content().callouts[0].startMs, calloutMs);
    };
    // The first 10000 ms of the film go away, and what was at 40000 ms is then at 30000 ms.
    deleteBeginning(10000);
    expectRecordsAt(30000, 30000);

    // A background below it changes nothing.
    project.SelectTrack(0);
    project.SetPlayPosition(0);
    Drop(title);
    ASSERT_EQ(SpansOn(0).size(), 1u);
    // The picture below stays while the film loses another 5000 ms. The film still decides where
    // the records go, although its track is no longer the first one with a clip.
    deleteBeginning(5000);
    EXPECT_EQ(SpansOn(1).back().endMs, 35000);
    expectRecordsAt(25000, 25000);
    EXPECT_EQ(project.GetCurrentSequence().videoFormat, content.sequence.videoFormat);
}

// Two video tracks may each be cut on their own. The records must follow the one that shows what
// they are about, which depends on the size and the length of the pictures.
TEST_F(Timeline, RecordsFollowTheFilmAndNotItsBackground)
{
    const CString title = folder.path + "\\title.bmp", intro = folder.path + "\\intro.mp4";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ASSERT_TRUE((TestClip{.seconds = 5, .sampleRate = 0}.Write(intro)));
    constexpr int lower = 0, upper = 1, voices = 2;
    ProjectContent content{
        Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Text})};
    content.sequence.tracks[lower].items = {Clip(ItemKind::Picture, 0, 60000, "Background.png")};
    content.sequence.tracks[upper].items = {Clip(ItemKind::Video, 0, 60000)};
    // The film covers 80 by 80 percent of the frame, so it is the main thing to see, and the
    // picture below is its background.
    content.sequence.tracks[upper].items[0].pictureProps.placement = {10, 10, 80, 80};
    content.sequence.tracks[voices].items = {Clip(ItemKind::Audio, 40000, 5000, "Voice.wav")};
    content.captions = {{40000, 2000}};
    content.quizItems = {{.startMs = 40000}};
    content.cursorEffects = {{.startMs = 40000}};
    ProjectContent withWebcam = content;
    // A webcam is small, here 20 by 20 percent of the frame, so the pictures below count and not
    // the film above them.
    withWebcam.sequence.tracks[upper].items[0].pictureProps.placement = {75, 75, 20, 20};
    ProjectContent withSlides = content; // beside the upright film of a speaker
    // The speaker is tall but narrow, with 19 by 60 percent. This too leaves the slides as the
    // main content.
    withSlides.sequence.tracks[upper].items[0].pictureProps.placement = {75, 20, 19, 60};
    withSlides.sequence.tracks[lower].items.clear();
    for (const int i : {0, 1, 2})
        withSlides.sequence.tracks[lower].items.push_back(
            Clip(ItemKind::Picture, i * 20000, 20000, Format("Slide%d.png", i)));
    ProjectContent withShortFilm = content;
    // The film ends at 30000 ms, before the records at 40000 ms. There, only the lower track has a
    // picture that they can follow.
    withShortFilm.sequence.tracks[upper].items[0].lengthMs = 30000;

    // The part is 10000 ms long and lies before the records, so they either move from 40000 to
    // 30000 ms or stay.
    const auto cut = [&](int track) {
        Mark(track, 10000, 20000);
        Press(IDC_TOOL_DELETE);
    };
    const auto insert = [&](int track, const CString& path) {
        project.SelectTrack(track);
        project.SetPlayPosition(0);
        Drop(path);
    };
    const auto dragFilm = [&] { Drag(timeline, At(upper, 50000), At(upper, 55000)); };
    const struct
    {
        const char* name;
        // The content is a reference, so the loop can tell from its address whether a case uses
        // the plain film.
        const ProjectContent& content;
        std::function<void()> edit;
        int64_t recordsMs;
    } cases[]{
        {"cut the film", content, [&] { cut(upper); }, 30000},
        {"cut the background", content, [&] { cut(lower); }, 40000},
        {"a title before the film", content, [&] { insert(upper, title); }, 45000},
        // The user moves one track after the other.
        {"a title before the background", content, [&] { insert(lower, title), dragFilm(); }, 45000},
        {"an intro before the background", content, [&] { insert(lower, intro), dragFilm(); }, 45000},
        {"cut both", content, [&] { cut(upper), cut(lower); }, 30000},
        {"replace the film", content,
         [&] {
             // Without marks, the whole film is removed. The records stay at 40000 ms, ready for
             // another film.
             Click(timeline, At(upper, 50000));
             Press(IDC_TOOL_DELETE);
         },
         40000},
        {"cut the pictures about which a webcam talks", withWebcam, [&] { cut(lower); }, 30000},
        {"cut the webcam", withWebcam, [&] { cut(upper); }, 40000},
        {"cut a slide", withSlides, [&] { cut(lower); }, 30000},
        {"cut the speaker", withSlides, [&] { cut(upper); }, 40000},
        {"cut the pictures after a short film", withShortFilm, [&] { cut(lower); }, 30000},
    };
    for (const auto& [name, before, edit, recordsMs] : cases) {
        SCOPED_TRACE(name);
        Load(before);
        edit();
        const ProjectContent& now = project.Content();
        ASSERT_EQ(now.captions.size(), 1u);
        EXPECT_EQ(now.captions[0].startMs, recordsMs);
        EXPECT_EQ(now.quizItems[0].startMs, recordsMs);
        EXPECT_EQ(SpansOn(voices)[0].startMs, recordsMs);
        // Pictures have no cursor.
        if (&before == &content) {
            // In the other contents, the pictures below are the ones that count, and the cursor
            // effect isn't checked for them.
            EXPECT_EQ(now.cursorEffects[0].startMs, recordsMs);
        }
    }
}

// An edit on a sound track changes only the sound that it is made for. The gaps remain, and the
// neighbours are not pushed or pulled.
TEST_F(Timeline, SoundsStayWhereTheUserHasPutThem)
{
    const CString retake = folder.path + "\\retake.wav";
    ASSERT_TRUE((TestClip{.seconds = 5, .options = ""}.Write(retake)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    content.sequence.tracks[Main].items = {Clip(ItemKind::Video, 0, 60000)};
    for (const int64_t ms : {0, 20000, 40000})
        content.sequence.tracks[Sounds].items.push_back(Clip(ItemKind::Audio, ms, 10000, "Voice.wav"));
    Load(content);
    const auto dropAt = [&](int64_t ms) {
        project.SetPlayPosition(ms);
        Drop(retake);
    };

    // The first of three sounds is deleted, and the others keep their times, although there is a
    // gap of 20000 ms now.
    Click(timeline, At(Sounds, 5000));
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{20000, 30000}, {40000, 50000}}));
    dropAt(0);
    dropAt(12000);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 5000}, {12000, 17000}, {20000, 30000}, {40000, 50000}}));
    EXPECT_EQ(project.Selection(), (Element{Item, 1, Sounds}));
    // The sound lasts 5000 ms and would reach 23000 ms, but the next one starts at 20000 ms. It
    // therefore goes to a new track and keeps the time that the user has chosen.
    dropAt(18000); // doesn't fit
    EXPECT_EQ(SpansOn(Sounds).size(), 4u);
    EXPECT_EQ(SpansOn(Sounds + 1), (Spans{{18000, 23000}}));

    Click(timeline, At(Sounds, 45000));
    Press(IDC_TOOL_CUT);
    project.SetPlayPosition(30000);
    Press(IDC_TOOL_PASTE);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 5000}, {12000, 17000}, {20000, 30000}, {30000, 40000}}));
    // The sound moves by 50000 ms, over three others, to the free place at 50000 ms. The list is
    // kept in order of time, so it is now the last one.
    Drag(timeline, At(Sounds, 2000), At(Sounds, 52000)); // beyond its neighbours
    EXPECT_EQ(SpansOn(Sounds), (Spans{{12000, 17000}, {20000, 30000}, {30000, 40000}, {50000, 55000}}));
    // Deleting a part of a sound leaves 2000 ms of silence, while the same edit on the pictures
    // would close the gap.
    Mark(Sounds, 22000, 24000);
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(SpansOn(Sounds),
              (Spans{{12000, 17000}, {20000, 22000}, {24000, 30000}, {30000, 40000}, {50000, 55000}}));
    EXPECT_EQ(messages, CStringArray{});
}

// The voice isn't the sound of a film, but it lies completely over the second film and follows it
// without a question.
TEST_F(Timeline, VoiceOversFollow)
{
    const CString title = folder.path + "\\title.bmp";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Audio})};
    PutTitleAndTwoFilms(content.sequence);
    content.sequence.tracks[2].items = {Clip(ItemKind::Audio, 41000, 9000, "Voice.wav")};
    Load(content);
    project.SelectTrack(Main);
    project.SetPlayPosition(0);
    Drop(title);
    // The title lasts 5000 ms and is inserted at the start, so the voice moves from 41000 to 46000
    // ms.
    EXPECT_EQ(SpansOn(2), (Spans{{46000, 55000}}));
    Press(IDC_TOOL_UNDO);
    Mark(Main, 12000, 21000);
    Press(IDC_TOOL_DELETE);
    // The part has 9000 ms and ends before the voice, which moves to 32000 ms and keeps its
    // length.
    EXPECT_EQ(SpansOn(2), (Spans{{32000, 41000}}));
    EXPECT_EQ(messages, CStringArray{});
    Press(IDC_TOOL_UNDO);
    EXPECT_EQ(project.Content(), content);
}

// Someone who only shows pictures adjusts their times to the words. A sound that is already
// playing at the changed place therefore stays, and only later ones move.
TEST_F(Timeline, PicturesAreFittedToANarrationWithoutCuttingIt)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Audio})};
    for (const int64_t ms : {0, 5000, 10000})
        content.sequence.tracks[Main].items.push_back(
            Clip(ItemKind::Picture, ms, 5000, Format("%d.png", int(ms))));
    content.sequence.tracks[Sounds].items = {Clip(ItemKind::Audio, 0, 15000, "Narration.wav")};
    content.sequence.tracks[2].items = {Clip(ItemKind::Audio, 11000, 2000, "Last.wav")};
    // Drags the end of the first picture from 5000 ms to the given time by calling the command
    // directly, without the mouse.
    const auto resizeFirst = [&](int64_t ms) {
        timeline.commands.Drop(
            {.kind = TimelineDrag::MoveEnd, .element = {Item, 0, Main}, .grabTimeMs = 5000, .timeMs = ms});
    };
    for (const int64_t ms : {8000, 3000}) {
        Load(content);
        resizeFirst(ms);
        EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 15000}}));
        // The last sound starts after the first picture and moves by the same distance as the
        // later pictures. For 8000 ms, this is 3000 ms, from 11000 to 14000.
        EXPECT_EQ(SpansOn(2), (Spans{{6000 + ms, 8000 + ms}}));
    }
    // It may have been recorded sentence by sentence.
    const std::pair<Spans, Spans> sentences[]{
        {{{0, 3000}, {3000, 6000}, {6000, 9000}}, {{0, 3000}, {3000, 6000}, {6000, 9000}}},
        {{{1500, 4500}, {5000, 6000}}, {{1500, 4500}, {4500, 5500}}},
        {{{4800, 6500}, {7000, 8000}}, {{4800, 6500}, {6500, 7500}}}};
    for (const auto& [before, after] : sentences) {
        Load(content);
        project.Change([&](ProjectContent& edited) {
            edited.sequence.tracks[Sounds].items.clear();
            for (const TimeSpan& span : before)
                edited.sequence.tracks[Sounds].items.push_back(Clip(
                    ItemKind::Audio, span.startMs, span.LengthMs(), Format("%d.wav", int(span.startMs))));
        });
        resizeFirst(3000);
        EXPECT_EQ(SpansOn(Sounds), after);
    }
    EXPECT_EQ(messages, CStringArray{});
    // With a film among the pictures, the rest of the narration must stay in step with it.
    content.sequence.tracks[Main].items[2] = Clip(ItemKind::Video, 10000, 5000);
    Load(content);
    speechAnswer = IDYES;
    resizeFirst(8000);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 5000}, {8000, 18000}}));
}

// The film starts at 10000 ms, and before it there is only the voice. If the film is moved to the
// left, it closes that gap, but no part of the voice may be lost.
TEST_F(Timeline, ABlackStartIsFilledWithoutCuttingTheVoiceThere)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    content.sequence.tracks[Main].items = {Clip(ItemKind::Video, 10000, 20000)};
    content.sequence.tracks[Sounds].items = {Clip(ItemKind::Audio, 0, 30000, "Narration.wav")};
    // The answer is stored beforehand, so no question can appear here.
    content.sequence.tracks[Sounds].items[0].audioInfo.isSpeech = true;
    for (const int64_t ms : {0, 5000}) {
        Load(content);
        timeline.commands.Drop({.element = {Item, 0, Main}, .grabTimeMs = 10000, .timeMs = ms});
        EXPECT_EQ(SpansOn(Main), (Spans{{ms, ms + 20000}}));
        EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 30000}}));
    }
    EXPECT_EQ(messages, CStringArray{});
}

// The second clip starts between two frames.
TEST_F(Timeline, AClickOnACutGoesToTheSecondClip)
{
    const CString title = folder.path + "\\title.bmp";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    // A frame lasts 40 ms at this rate. The cut at 7175 ms is between the frames at 7160 and 7200
    // ms, and a click must go to the later one, which is the first to show the second clip.
    content.sequence.videoFormat.frameRate = 25;
    content.sequence.tracks[Main].items = {Clip(ItemKind::Picture, 0, 7175),
                                           Clip(ItemKind::Video, 7175, 20000)};
    Load(content);
    project.SelectTrack(Main);
    Click(timeline, OnRuler(7175));
    EXPECT_EQ(project.PlayPosition(), 7200);
    for (const int64_t ms : {7160, 7500}) { // in the handle of the play-head
        // In both cases, the play-head is so near that the click hits its handle, but it must
        // still jump to the cut.
        project.SetPlayPosition(ms);
        Click(timeline, OnRuler(7175));
        EXPECT_EQ(project.PlayPosition(), 7200);
    }
    project.SetPlayPosition(0);
    Click(timeline, OnRuler(7175) - CPoint(1, 0));
    EXPECT_EQ(project.PlayPosition(), 7200) << "a hand isn't that exact";
    project.SetPlayPosition(9040);
    // This click is on the play-head itself. The pixel stands for 100 ms, but the position must
    // not be rounded to it.
    Click(timeline, OnRuler(9040));
    EXPECT_EQ(project.PlayPosition(), 9040) << "a pixel is longer than a frame";
    project.SetPlayPosition(7200);
    Drop(title);
    // The play-head is 25 ms after the cut. The picture is inserted at the cut itself and doesn't
    // split the film there.
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 7175}, {7175, 12175}, {12175, 32175}}));
}

// A new marker takes the selection, but the clip and its marks are remembered, so that the user
// can go on with them.
TEST_F(Timeline, MarksSurviveANewMarkerOrEffect)
{
    Mark(Main, 10000, 14000);
    Press(IDC_TOOL_ADD_MARKER);
    EXPECT_EQ(project.Selection().kind, Marker);
    Click(timeline, OnRuler(16000));
    Press(IDC_TOOL_MARK_OUT);
    // Setting the second mark selects the clip again. The first mark is still at 10000 ms, so the
    // deletion now goes up to 16000 ms instead of 14000.
    EXPECT_EQ(project.Selection(), (Element{Item, 0, Main}));
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(ItemOn(Main, 1).trimInMs, 16000);

    project.SetPlayPosition(3000);
    // The new effect takes the selection as well, but the next split still cuts the clip under the
    // play-head.
    project.AddEffectAtPosition(0, "Zoom");
    Press(IDC_TOOL_SPLIT);
    EXPECT_EQ(SpansOn(Main)[0], (TimeSpan{0, 3000}));

    // The play-head is outside the selected clip.
    messages.clear();
    // After the deletion and the split, clip 3 starts at 24000 ms, while the play-head is at 3000
    // ms. Each tool must say so once and set no mark there.
    project.Select({Item, 3, Main});
    for (const int tool : {IDC_TOOL_MARK_IN, IDC_TOOL_MARK_OUT}) {
        Press(tool);
        EXPECT_EQ(std::exchange(messages, {}).size(), 1u);
    }
}

// A dialog works on a copy of the state in which it was opened. A clip that came in between would
// change the indexes, so the import is only finished when the dialog is closed.
TEST_F(Timeline, ADroppedFileWaitsUntilNoDialogIsOpen)
{
    const CString title = folder.path + "\\title.bmp";
    ASSERT_TRUE((TestClip{.seconds = 1, .sampleRate = 0, .options = "-frames:v 1 -update 1"}.Write(title)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    PutTitleAndTwoFilms(content.sequence);
    Load(content);
    // The edit command below needs a selected clip.
    Click(timeline, At(Main, 50000));
    project.SetPlayPosition(0);
    project.DropMedia(title);
    // This is posted before the command because the command only returns when the dialog is
    // closed. The dialog handles the posted call in its own message loop.
    frame.Post([&] {
        // Two seconds are more than the small picture needs to load, so the import must be waiting
        // for the dialog and not for the disk.
        PumpMessages(2000);
        EXPECT_TRUE(timeline.IsImporting());
        CWnd::FromHandle(GetActiveWindow())->Send(WM_COMMAND, IDOK);
    });
    Command(ID_CLIP_EDIT);
    // The dialog was closed without a change, and the clip isn't added until messages are handled
    // again.
    EXPECT_EQ(project.Content(), content);
    while (timeline.IsImporting()) PumpMessages();
    // The title goes to the time at which it was dropped, 0, and moves the other clips by 5000 ms.
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 5000}, {5000, 15000}, {15000, 45000}, {45000, 65000}}));
}

// Quizzes can be stored at the end of a recording. Importing such a file takes over its pictures
// only, so the user has to be told.
TEST_F(Timeline, SaysThatTheQuizzesOfARecordingAreLeftOut)
{
    const CString talk = folder.path + "\\talk.wqz", lesson = folder.path + "\\lesson.wqz",
                  quizzes = folder.path + "\\lesson.sqz";
    for (const CString& recording : {talk, lesson})
        ASSERT_TRUE((TestRecording{.seconds = 2, .sampleRate = 0}.Write(recording)));
    ASSERT_TRUE(WriteQuizItems(quizzes, {{.startMs = 500, .name = "First"}}));
    // The quizzes are appended to one recording only. The other one checks that nothing is said
    // when there is nothing to leave out.
    ASSERT_TRUE(AppendQuizTrailer(lesson, quizzes));
    project.New({});
    Drop(talk);
    EXPECT_EQ(messages, CStringArray());
    project.SetPlayPosition(2000);
    Drop(lesson);
    EXPECT_EQ(messages, CStringArray{LoadText(IDS_QUIZZES_LEFT_OUT)});
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 2000}, {2000, 4000}}));
    EXPECT_TRUE(project.Content().quizItems.empty());
}

// A project notices that its folder has a new name and adjusts the paths of its files. This must
// not happen while a dialog is still working with the old paths.
TEST_F(Timeline, ARenamedFolderWaitsUntilNoDialogIsOpen)
{
    const CString lesson = folder.path + "\\Lesson", renamed = lesson + " new";
    project.New(lesson + "\\Lesson.umproj");
    project.Change([&](ProjectContent& content) {
        content.sequence.tracks[Main].items = {Clip(ItemKind::Picture, 0, 5000, lesson + "\\title.png")};
    });
    ASSERT_TRUE(project.FinishSaving());
    // Windows refuses to rename a folder as long as one of its files is open, so this tries again
    // until it works.
    ASSERT_TRUE(WaitUntil([&] { return MoveFileW(Wide(lesson).c_str(), Wide(renamed).c_str()) != FALSE; }));
    // The marker makes the project unsaved, so that the next save has to deal with the folder that
    // has moved.
    project.AddMarkerAtPosition();
    ASSERT_TRUE(project.FinishSaving());
    project.Select({Item, 0, Main});
    messages.clear();
    frame.Post([&] {
        // The content is stored when the dialog has opened. It must be the same a second later,
        // and no message may appear over the dialog.
        const ProjectContent asked = project.Content();
        PumpMessages(1000);
        EXPECT_EQ(project.Content(), asked);
        EXPECT_EQ(messages, CStringArray{});
        CWnd::FromHandle(GetActiveWindow())->Send(WM_COMMAND, IDOK);
    });
    Command(ID_CLIP_EDIT);
    // After the dialog, the path is changed without further help, and the user gets exactly one
    // message about it.
    EXPECT_TRUE(WaitUntil([&] { return ItemOn(Main, 0).sourcePath == renamed + "\\title.png"; }));
    EXPECT_EQ(messages.size(), 1u);
}

TEST_F(Timeline, TheKeysOfTheMenuCutCopyAndPaste)
{
    Click(timeline, At(Main, 10000));
    // Without Ctrl, the letters must do nothing.
    PressKey('C');
    PressKey('V');
    EXPECT_EQ(project.Content(), SampleContent());
    project.SetPlayPosition(70000);
    PressKey('X', VK_CONTROL);
    PressKey('V', VK_CONTROL);
    // The first clip, 30000 ms long, moves to the end. The position 70000 was valid before the
    // cut, and the clip still lands behind the others, at 40000 ms.
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 25000}, {25000, 40000}, {40000, 70000}}));
    PressKey('C', VK_CONTROL);
    // The pasted clip is still selected, so it is the one that is copied. The command and the key
    // use the same clipboard.
    Command(ID_CLIP_PASTE);
    EXPECT_EQ(SpansOn(Main).back(), (TimeSpan{70000, 100000}));
}

TEST_F(Timeline, AMarkFollowsItsHandleAndStaysInsideTheClip)
{
    Click(timeline, At(Sounds, 60000));
    Drag(timeline, timeline.Layout().MarkOutHandle(85000).Center(), OnRuler(70000));
    // The sound starts at 40000 ms. Its handle is dragged far beyond that, to 20000 ms, but the
    // mark stops at the start of the clip.
    Drag(timeline, timeline.Layout().MarkInHandle(40000).Center(), OnRuler(20000));
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 30000}, {70000, 85000}})); // leaves silence
    // The rest starts 30000 ms after the old start. At 120%, 36000 ms of the file have been played
    // by then.
    EXPECT_EQ(ItemOn(Sounds, 1).trimInMs, 36000);                    // its speed is 120%
}

// A copy can be pasted again and again, so the button stays enabled. A cut clip exists only once,
// and the button is disabled when it has been moved.
TEST_F(Timeline, PasteRepeatsWhatWasCopiedAndMovesWhatWasCut)
{
    EXPECT_FALSE(IsWindowEnabled(timeline.Item(IDC_TOOL_PASTE)));
    Mark(Main, 10000, 14000);
    Press(IDC_TOOL_COPY);
    Click(timeline, At(Sounds, 10000));
    Press(IDC_TOOL_PASTE);
    // The copied part is a picture, and the current track is for sound. The paste is refused with
    // a message, but the copy isn't lost.
    EXPECT_EQ(messages, CStringArray{LoadText(IDS_WRONG_TRACK_TYPE)});
    Click(timeline, At(Main, 50000, -8));
    // The film ends at 70000 ms, so the play-head stops there. The first paste starts at that
    // time, and the second one directly follows it.
    Click(timeline, OnRuler(80000));
    Press(IDC_TOOL_PASTE);
    Press(IDC_TOOL_PASTE);
    ASSERT_EQ(SpansOn(Main),
              (Spans{{0, 30000}, {30000, 55000}, {55000, 70000}, {70000, 74000}, {74000, 78000}}));
    EXPECT_EQ(ItemOn(Main, 4).trimInMs, 10000);

    Load(SampleContent());
    Mark(Main, 10000, 14000);
    Press(IDC_TOOL_CUT);
    Click(timeline, OnRuler(60000));
    Press(IDC_TOOL_PASTE);
    // The play-head is inside the last clip, closer to its start, so the part is inserted at 55000
    // ms. As the 4000 ms are also removed further left, it finally starts at 51000 ms.
    ASSERT_EQ(SpansOn(Main),
              (Spans{{0, 10000}, {10000, 26000}, {26000, 51000}, {51000, 55000}, {55000, 70000}}));
    EXPECT_EQ(ItemOn(Main, 3).trimInMs, 10000);
    EXPECT_FALSE(IsWindowEnabled(timeline.Item(IDC_TOOL_PASTE)));
}

// The first film after a title changes the frame.
TEST_F(Timeline, PasteKeepsTheShapeOfAPictureInAnotherFrame)
{
    TimelineItem title = Clip(ItemKind::Picture, 0, 5000, "Title.png"),
                 film = Clip(ItemKind::Video, 0, 10000, "Tour.mp4");
    title.videoInfo = {.width = 1920, .height = 1080};
    film.videoInfo = {.width = 1280, .height = 720, .frameRate = 25};
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Callout})};
    for (const int64_t ms : {0, 5000}) ASSERT_TRUE(AddMedia(content, Main, ms, {title}));
    // The picture is 16:9 and the new frame 4:3. At full width, the picture then takes 75 percent
    // of the height, which leaves 12.5 above and below.
    const FloatRect bars{0, 12.5, 100, 75}, whole{0, 0, 100, 100};
    ASSERT_EQ(content.sequence.tracks[Main].items[0].pictureProps.placement, bars);
    content.callouts = {{.startMs = 1000, .durationMs = 1000, .rect{0, 12.5, 50, 37.5}}}; // its first quarter
    const auto placeOf = [&](int index) {
        return PlacementOf(project.GetCurrentSequence(), Main, ItemOn(Main, index));
    };

    Load(content);
    project.Select({Item, 0, Main});
    Command(ID_CLIP_COPY);
    // As the first film, this one gives the frame its own shape, 16:9. The titles now fill the
    // frame.
    ASSERT_EQ(AddItemsAt(project, Main, 5000, {film}), 1);
    ASSERT_EQ(placeOf(0), whole);
    project.SetPlayPosition(15000);
    Command(ID_CLIP_PASTE);
    EXPECT_EQ(placeOf(2), whole);
    ASSERT_EQ(project.Content().callouts.size(), 2u);
    // The copied callout must cover the same quarter of the picture as the original one. That was
    // changed together with the frame, while the copy was made before.
    EXPECT_EQ(project.Content().callouts[1].rect, project.Content().callouts[0].rect);

    // The first press takes back the paste and the second one the film, so the frame is 4:3 again
    // and the copy needs its bars.
    Command(IDC_TOOL_UNDO);
    Command(IDC_TOOL_UNDO);
    ASSERT_EQ(placeOf(0), bars);
    project.SetPlayPosition(5000);
    Command(ID_CLIP_PASTE);
    EXPECT_EQ(placeOf(1), bars);
}

// The clipboard holds paths, too. They were taken before the folder got its new name and must lead
// to the new place when they are pasted.
TEST_F(Timeline, PasteFollowsARenamedFolder)
{
    for (const int take : {ID_CLIP_COPY, ID_CLIP_CUT}) {
        const CString lesson = folder.path + Format("\\Lesson %d", take), renamed = lesson + " new";
        project.New(lesson + "\\Lesson.umproj");
        project.Change([&](ProjectContent& content) {
            for (int i = 0; i < 2; ++i)
                content.sequence.tracks[Main].items.push_back(
                    Clip(ItemKind::Picture, i * 5000, 5000, lesson + Format("\\%d.png", i)));
        });
        ASSERT_TRUE(project.FinishSaving());
        project.Select({Item, 0, Main});
        Command(take);
        // The folder can only be renamed when none of its files is open, so this repeats the
        // attempt.
        ASSERT_TRUE(
            WaitUntil([&] { return MoveFileW(Wide(lesson).c_str(), Wide(renamed).c_str()) != FALSE; }));
        project.AddMarkerAtPosition();
        ASSERT_TRUE(project.FinishSaving());
        // The project adjusts its paths here, between copy and paste. A clip that was pasted with
        // the old path would point to a file that no longer exists.
        project.FollowMovedFolder();
        project.SetPlayPosition(10000);
        Command(ID_CLIP_PASTE);
        CStringArray films;
        for (const TimelineItem& item : project.GetCurrentSequence().tracks[Main].items)
            films.push_back(item.sourcePath);
        CStringArray expected{renamed + "\\1.png", renamed + "\\0.png"};
        // A cut moves the first picture behind the second one. A copy also leaves it at the start.
        if (take == ID_CLIP_COPY) expected.insert(expected.begin(), renamed + "\\0.png");
        EXPECT_EQ(films, expected);
    }
}

// The project also contains other clips of the same picture.
TEST_F(Timeline, PasteOnlyMovesTheClipThatWasCut)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    // Lists the files in order of time. The exclamation mark shows where the cut clip is, since
    // its name alone doesn't tell it from the others.
    const auto names = [&](int track) {
        CString all;
        for (const TimelineItem& item : project.GetCurrentSequence().tracks[track].items)
            all += item.sourcePath + (item.pictureProps.hue ? "! " : " ");
        return all;
    };
    int64_t end = 0;
    for (const char* name : {"Intro", "Outro", "Outro", "Tour", "Outro", "Credits"}) {
        content.sequence.tracks[Main].items.push_back(Clip(ItemKind::Picture, end, 5000, name));
        end += 5000;
    }
    // The hue serves as a label that survives cutting, splitting and pasting.
    content.sequence.tracks[Main].items[2].pictureProps.hue = 1; // marks the one that is cut
    const auto remove = [&](int index) {
        project.Select({Item, index, Main});
        Command(IDC_TOOL_DELETE); // two quick presses would be a double click
    };
    const struct
    {
        const char* name;
        std::function<void()> edit;
        CString after;
    } cases[]{
        {"nothing", [] {}, "Intro Outro Tour Outro Credits Outro! "},
        {"delete it", [&] { remove(2); }, "Intro Outro Tour Outro Credits Outro! "},
        {"delete it and an earlier clip", [&] { remove(2), remove(0); }, "Outro Tour Outro Credits Outro! "},
        {"delete it and undo", [&] { remove(2), Press(IDC_TOOL_UNDO); },
         "Intro Outro Tour Outro Credits Outro! "},
        {"delete two and undo", [&] { remove(2), remove(0), Press(IDC_TOOL_UNDO), Press(IDC_TOOL_UNDO); },
         "Intro Outro Tour Outro Credits Outro! "},
        {"split it", [&] { project.SplitAt(Main, {12000}); },
         "Intro Outro Outro! Tour Outro Credits Outro! "},
        {"delete the one before it", [&] { remove(1); }, "Intro Tour Outro Credits Outro! "},
        {"delete the one after it", [&] { remove(4); }, "Intro Outro Tour Credits Outro! "},
        {"delete the one before it and undo", [&] { remove(1), Press(IDC_TOOL_UNDO); },
         "Intro Outro Tour Outro Credits Outro! "},
        {"add the same file before it",
         [&] { timeline.commands.Import("Outro", Main, 5000, {Clip(ItemKind::Picture, 0, 5000, "Outro")}); },
         "Intro Outro Outro Tour Outro Credits Outro! "},
        {"move another one to the start", [&] { Drag(timeline, At(Main, 22000), At(Main, 1000)); },
         "Outro Intro Outro Tour Credits Outro! "},
        {"add a track above and move it",
         [&] {
             // The new track makes the old one index 1. It is then moved back to 0 and the new one
             // removed, so the cut clip has changed its track index twice.
             project.Change([](auto& edited) { edited.sequence.AddTrack(0, TrackType::Video, "New"); });
             project.SelectTrack(1);
             Command(ID_TRACK_UP);
             project.Change([](auto& edited) { edited.sequence.RemoveTrack(1); });
         },
         "Intro Outro Tour Outro Credits Outro! "},
    };
    for (const auto& [name, edit, after] : cases) {
        SCOPED_TRACE(name);
        Load(content);
        project.Select({Item, 2, Main});
        Press(IDC_TOOL_CUT);
        edit();
        project.SelectTrack(Main);
        // The position is set after the edit, because that may have changed the length of the
        // film.
        project.SetPlayPosition(project.GetDuration());
        Press(IDC_TOOL_PASTE);
        EXPECT_EQ(names(Main), after);
        EXPECT_FALSE(IsWindowEnabled(timeline.Item(IDC_TOOL_PASTE)));
        Press(IDC_TOOL_UNDO);
        Press(IDC_TOOL_REDO);
        // Redo repeats the paste, so the clip has been moved again, and there is nothing left to
        // paste.
        EXPECT_FALSE(IsWindowEnabled(timeline.Item(IDC_TOOL_PASTE))) << "after Redo";
        Press(IDC_TOOL_UNDO);
        // After Undo, the clip is back in its old place and is waiting to be moved once more. The
        // second paste must give the same order as the first.
        Press(IDC_TOOL_PASTE);
        EXPECT_EQ(names(Main), after) << "after Undo";
    }
}

// What was deleted from a clip after it was cut must not come back with the paste. If the deletion
// is undone, the whole clip moves again.
TEST_F(Timeline, PasteMovesWhatIsLeftOfACutClip)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Callout})};
    content.sequence.tracks[Main] = TrackOf(ItemKind::Video, {{0, 20000}, {20000, 30000}});
    content.callouts = {{.startMs = 2000, .durationMs = 1000}, {.startMs = 12000, .durationMs = 1000}};
    Load(content);
    project.Select({Item, 0, Main});
    Press(IDC_TOOL_CUT);
    project.SplitAt(Main, {10000});
    project.Select({Item, 0, Main});
    Command(IDC_TOOL_DELETE);
    // The first 10000 ms of the cut clip are gone. Its rest now starts at 0, followed by the other
    // clip.
    ASSERT_EQ(SpansOn(Main), (Spans{{0, 10000}, {10000, 20000}}));
    project.SetPlayPosition(20000);
    for (int i = 0; i < 2; ++i) {
        Press(IDC_TOOL_PASTE);
        EXPECT_EQ(SpansOn(Main), (Spans{{0, 10000}, {10000, 20000}}));
        // The rest goes behind the other clip and still starts at 10000 ms of its film. Its
        // callout was 2000 ms after its start, so it is at 12000 ms now, and the one of the
        // deleted half stays away.
        EXPECT_EQ(ItemOn(Main, 1).trimInMs, 10000);
        ASSERT_EQ(project.Content().callouts.size(), 1u);
        EXPECT_EQ(project.Content().callouts[0].startMs, 12000);
        Press(IDC_TOOL_UNDO);
    }
    // These two take back the deletion and the split, so the clip has its 20000 ms again.
    Press(IDC_TOOL_UNDO);
    Press(IDC_TOOL_UNDO);
    project.SetPlayPosition(30000);
    Press(IDC_TOOL_PASTE);
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 10000}, {10000, 30000}})) << "the whole clip moves";
}

// After Undo, the marked part is no longer separate from its clip. The paste then adds the 4000 ms
// at the end and leaves the clip whole, so the film grows from 30000 to 34000 ms.
TEST_F(Timeline, PasteInsertsTheCutPartIfTheCutWasUndone)
{
    // The part at the start of the clip and the one in its middle leave different pieces when they
    // are cut, so both are tried.
    for (const TimeSpan part : {TimeSpan{0, 4000}, {4000, 8000}}) {
        Load({Sequence::WithTracks({TrackType::Video})});
        project.Change([](ProjectContent& content) {
            content.sequence.tracks[Main] = TrackOf(ItemKind::Video, {{0, 20000}, {20000, 30000}});
        });
        Mark(Main, part.startMs, part.endMs);
        Press(IDC_TOOL_CUT);
        Press(IDC_TOOL_UNDO);
        project.SetPlayPosition(30000);
        Press(IDC_TOOL_PASTE);
        EXPECT_EQ(SpansOn(Main), (Spans{{0, 20000}, {20000, 30000}, {30000, 34000}}));
    }
}

TEST_F(Timeline, PasteKeepsTheCutClipIfItCannotMoveIt)
{
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    for (int i = 0; i < 4; ++i)
        content.sequence.tracks[Main].items.push_back(
            Clip(ItemKind::Picture, i * 5000, 5000, CString(1, char('a' + i))));
    const struct
    {
        int64_t playHeadMs;
        const char* after;
    } places[]{{2000, "bacd"},  {6000, ""},      {10000, ""},    {12000, "acbd"},
               {15000, "acbd"}, {16000, "acbd"}, {20000, "acdb"}};
    // A position inside a clip goes to one of its ends. At 2000 ms, this is the start of the first
    // clip. At 12000 ms, the nearer end is where the cut clip already is, so it goes behind the
    // third clip instead.
    for (const auto& [playHeadMs, after] : places) {
        SCOPED_TRACE(playHeadMs);
        Load(content);
        project.Select({Item, 1, Main});
        Press(IDC_TOOL_CUT);
        project.SetPlayPosition(playHeadMs);
        Press(IDC_TOOL_PASTE);
        const bool isMoved = *after;
        // If the paste moves nothing, the clip remains in the clipboard and the button stays
        // enabled. The user can choose another place, as is done below at 0.
        EXPECT_EQ(bool(IsWindowEnabled(timeline.Item(IDC_TOOL_PASTE))), !isMoved);
        if (!isMoved) {
            EXPECT_EQ(project.Content(), content);
            project.SetPlayPosition(0);
            Press(IDC_TOOL_PASTE);
        }
        CString order;
        for (const TimelineItem& item : project.GetCurrentSequence().tracks[Main].items)
            order += item.sourcePath;
        EXPECT_EQ(order, isMoved ? after : "bacd");
    }

    // There is no room for a sound, and no further track is possible.
    for (int i = 0; i < 2; ++i)
        content.sequence.tracks[Sounds].items.push_back(Clip(ItemKind::Audio, i * 10000, 10000, "Voice.wav"));
    // The tracks are added behind the sounds, so these keep their index.
    while (content.sequence.TrackCount() < Sequence::MostTracks)
        content.sequence.AddTrack(2, TrackType::Video);
    Load(content);
    project.Select({Item, 0, Sounds});
    Press(IDC_TOOL_CUT);
    // At this position, the sound would reach into the next one, which lasts until 20000 ms. It
    // would need a track of its own, but the limit has been reached. The clip must survive this,
    // so that it can be pasted at 20000 ms.
    project.SetPlayPosition(15000);
    Press(IDC_TOOL_PASTE);
    EXPECT_EQ(std::exchange(messages, {}), CStringArray{LoadText(IDS_TOO_MANY_TRACKS)});
    project.SetPlayPosition(20000);
    Press(IDC_TOOL_PASTE);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{10000, 20000}, {20000, 30000}}));
}

TEST_F(Timeline, ACutSoundIsHeardOnceAlthoughItsTrackHasMoved)
{
    Load({Sequence::WithTracks({TrackType::Video, TrackType::Audio})});
    project.Change([](ProjectContent& content) {
        content.sequence.tracks[Sounds].items = {Clip(ItemKind::Audio, 0, 10000, "Voice.wav")};
    });
    project.Select({Item, 0, Sounds});
    Press(IDC_TOOL_CUT);
    // The new track is inserted above, so the track of the cut sound goes from index 1 to 2. The
    // paste must still remove the sound there, or it would be heard twice.
    project.Change([](ProjectContent& content) { content.sequence.AddTrack(0, TrackType::Audio); });
    project.SelectTrack(0);
    project.SetPlayPosition(20000);
    const auto lock = [&](bool locked) {
        project.Change([=](ProjectContent& content) { content.sequence.tracks[2].locked = locked; });
        Press(IDC_TOOL_PASTE);
    };
    // The sound can't be taken from a locked track. Nothing is pasted either, and the message
    // names the track that has to be unlocked.
    lock(true);
    EXPECT_EQ(std::exchange(messages, {}), CStringArray{LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\n" +
                                                        project.GetCurrentSequence().tracks[2].trackName});
    EXPECT_EQ(SpansOn(0), Spans{});
    lock(false);
    EXPECT_EQ(SpansOn(0), (Spans{{20000, 30000}}));
    EXPECT_EQ(SpansOn(2), Spans{});
}

// Each tool says what is missing: a selection, a clip that can have marks, or a play-head inside
// the selected clip.
TEST_F(Timeline, SplitsOrReportsWhyItCannot)
{
    Press(IDC_TOOL_SPLIT);
    Press(IDC_TOOL_MARK_IN);
    Click(timeline, At(Main, 10000));
    Click(timeline, OnRuler(42000));
    Press(IDC_TOOL_MARK_IN);
    EXPECT_EQ(messages, (CStringArray{LoadText(IDS_SELECT_AN_ITEM) +
                                          "\nClick the clip that you want to split on the timeline first.",
                                      LoadText(IDS_SELECT_VIDEO_OR_AUDIO),
                                      LoadText(IDS_MARKS_IN_DIFFERENT_PLACES) +
                                          "\nMove the play-head to a time inside the selected clip."}));
    // Nothing is wrong for this tool: the clip under the play-head, from 30000 to 55000 ms, is
    // split at 42000 ms, and its second part is selected.
    Press(IDC_TOOL_SPLIT);
    EXPECT_EQ(project.Selection(), (Element{Item, 2, Main}));

    // The index -1 stands for the tracks that aren't locked. One clip of the pictures and one of
    // the sounds are split at 20000 ms, but not the one on the locked track, although it covers
    // this time.
    project.SplitAt(-1, {20000});
    EXPECT_EQ(SpansOn(Main),
              (Spans{{0, 20000}, {20000, 30000}, {30000, 42000}, {42000, 55000}, {55000, 70000}}));
    EXPECT_EQ(SpansOn(Sounds).size(), 3u);
    EXPECT_EQ(SpansOn(Overlays).size(), 1u); // the track is locked
}

TEST_F(Timeline, TheDeleteKeyRemovesTheSelectedElementOfEveryKind)
{
    // The position of a marker has no helper here, so the layout is asked for its rectangle. It is
    // read before the deletions start.
    const CPoint marker = timeline.Layout().ElementRect(project.Content(), {Marker, 0}, -1).Center();
    for (const CPoint point :
         {At(Main, 28000, -12), At(Main, 40000, 10), At(Captions, 5000), At(Callouts, 20000),
          At(Cursors, 20000), At(Quizzes, 52500), marker, At(Sounds, 5000)}) {
        Click(timeline, point);
        PressKey(VK_DELETE);
    }
    // The expected content is made without the window, by removing the first element of each kind
    // in the same order.
    ProjectContent expected = SampleContent();
    for (const Element element : {Element{Transition, 0, Main},
                                  {EffectEntry, 0, Main},
                                  {Caption, 0},
                                  {Callout, 0},
                                  {CursorEffect, 0},
                                  {QuizItem, 0},
                                  {Marker, 0},
                                  {Item, 0, Sounds}})
        expected.Remove(element);
    EXPECT_EQ(project.Content(), expected);
    EXPECT_EQ(expected.Differences(SampleContent()), AllParts & ~PartTransitions);
}

// The window only sends a notification about the page. A second view is registered to receive it,
// as the other parts of the editor would.
TEST_F(Timeline, ADoubleClickOpensThePageOfTheElement)
{
    Listener other;
    other.Create({.style = WS_CHILD, .parent = frame});
    project.RegisterView(other);
    for (const CPoint point :
         {At(Main, 28000, -12), At(Main, 40000, 10), At(Captions, 5000), At(Quizzes, 52500)})
        DoubleClick(timeline, point);
    // There is one entry for each double click, in the order of the points above.
    EXPECT_EQ(other.trackPages, (std::vector{-1, 6, 5, 9}));
    Press(IDC_TOOL_ADD_MARKER);
    EXPECT_EQ(other.taskPages, std::vector{7});
    // The new marker is the first in the list, but its name has the next free number.
    EXPECT_EQ(project.Content().markers.front().name, "Marker3");
}

TEST_F(Timeline, TracksAreAddedMovedAndDeletedWithTheirElements)
{
    // The call is posted first because the command opens a dialog and returns only when it is
    // closed. The call then runs inside the dialog and fills it in.
    frame.Post([&] {
        CWnd& dialog = *CWnd::FromHandle(GetActiveWindow());
        SetFocus(dialog.Item(IDC_TRACK_TYPE));
        PressKey(VK_DOWN);
        // The sample has seven tracks, so the next one is suggested as Track8. The key before it
        // has chosen the next type in the list.
        EXPECT_EQ(dialog.ItemText(IDC_TRACK_NAME), "Track8");
        EXPECT_EQ(LayoutFaults(dialog), "");
        TakePicture(dialog, "track-manager");
        dialog.SetItemText(IDC_TRACK_NAME, "Musik ♪");
        Click(dialog.Item(IDOK));
    });
    Command(ID_TRACK_ADD);
    ASSERT_EQ(project.CurrentTrackIndex(), 2);
    Command(ID_TRACK_UP);
    // This refers to the project's own list and is read again after later edits.
    const auto& tracks = project.GetCurrentSequence().tracks;
    EXPECT_EQ(tracks[1].trackName, "Musik ♪");
    EXPECT_EQ(tracks[1].trackType, TrackType::Audio);
    // The current track is empty, so the tool for deleting elements removes the track itself. This
    // restores the sample, although a track was added and moved.
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(project.Content(), SampleContent());

    // No caption is at this time, so only the track is chosen. It isn't empty, and the tool must
    // not delete it with its captions.
    Click(timeline, At(Captions, 90000));
    Press(IDC_TOOL_DELETE); // deletes only an empty track
    EXPECT_EQ(project.Content(), SampleContent());
    messages.clear();
    Command(ID_TRACK_DELETE);
    EXPECT_EQ(messages, CStringArray{});
    EXPECT_EQ(tracks.size(), 6u);
    EXPECT_EQ(project.Content().captions.size(), 0u);
    project.Undo();
    EXPECT_EQ(project.Content(), SampleContent());
}

// Otherwise, an invisible webcam would still be heard.
TEST_F(Timeline, ADeletedTrackTakesTheSoundsOfItsFilmsAlong)
{
    ProjectContent content{
        Sequence::WithTracks({TrackType::Video, TrackType::Video, TrackType::Audio, TrackType::Audio})};
    std::vector<Track>& tracks = content.sequence.tracks;
    tracks[0].items = {Clip(ItemKind::Video, 0, 60000)};
    tracks[1].items = {Clip(ItemKind::Video, 5000, 20000, "Webcam.mp4")};
    tracks[2].items = {Clip(ItemKind::Audio, 0, 60000)};
    tracks[3].items = {Clip(ItemKind::Audio, 5000, 20000, "Webcam.mp4"),
                       Clip(ItemKind::Audio, 30000, 5000, "Voice.wav")};
    // One callout belongs to the pictures of the webcam track, and the other one to none in
    // particular. Only the first goes away with the track.
    content.callouts = {{.startMs = 6000, .durationMs = 2000, .pictureTrackId = "webcam"},
                        {.startMs = 7000, .durationMs = 2000}};
    tracks[1].trackId = "webcam";
    for (const bool isLocked : {false, true}) {
        tracks[3].locked = isLocked;
        Load(content);
        messages.clear();
        project.SelectTrack(1);
        Command(ID_TRACK_DELETE);
        EXPECT_EQ(messages,
                  isLocked ? CStringArray{LoadText(IDS_LOCKED_TRACKS_STAY) + "\nTrack4"} : CStringArray());
        // The indexes have moved up by one: track 1 now has the sound of the first film, and track
        // 2 the sound of the webcam and the separate voice.
        EXPECT_EQ(SpansOn(0), (Spans{{0, 60000}}));
        EXPECT_EQ(SpansOn(1), (Spans{{0, 60000}}));
        // The sound of the webcam is deleted with its pictures, but not from a locked track, which
        // is named in the message. The voice stays in both cases.
        EXPECT_EQ(SpansOn(2), isLocked ? (Spans{{5000, 25000}, {30000, 35000}}) : (Spans{{30000, 35000}}));
        EXPECT_EQ(project.Content().callouts.size(), 1u);
        project.Undo();
        EXPECT_EQ(project.Content(), content);
    }
}

TEST_F(Timeline, ThePlayHeadFollowsTheMouseAndTheViewFollowsThePlayHead)
{
    // The drag starts on the ruler, so the play-head follows the mouse even when it is over
    // another row.
    Drag(timeline, OnRuler(5000), At(Captions, 25000));
    EXPECT_EQ(project.PlayPosition(), 25000);
    // The click is behind the end of the film, and the play-head stops there.
    Click(timeline, OnRuler(110000));
    EXPECT_EQ(project.PlayPosition(), project.GetDuration());

    project.SetPlayPosition(0);
    Press(IDC_TOOL_ZOOM_IN);
    const TimelineLayout& layout = timeline.Layout();
    EXPECT_EQ(layout.Zoom(), 10);
    // At this zoom, a pixel is 10 ms, so the 1200 pixels show 12000 ms. The play-head is still
    // visible at 11900 ms. At 12100 ms the view moves on by its whole width and not by a few
    // pixels.
    project.SetPlayedPosition(11900);
    EXPECT_EQ(layout.ScrollPosition().x, 0);
    project.SetPlayedPosition(12100);
    EXPECT_EQ(layout.ScrollPosition().x, 1200);

    // If the play position isn't visible, an edit must not scroll to it.
    TurnWheel(timeline, At(Main, 20000), -10);
    const CPoint scrolled = layout.ScrollPosition();
    EXPECT_GT(scrolled.x, 1200);
    Click(timeline, At(Captions, 25000));
    PressKey(VK_DELETE);
    EXPECT_EQ(layout.ScrollPosition(), scrolled);
    TakePicture(timeline, "timeline-zoomed");

    project.SetPlayPosition(0);
    EXPECT_EQ(layout.ScrollPosition().x, 0);
    // The thumb of the scroll bar is dragged to the right end. The view can go beyond two minutes,
    // although the film is shorter, so there is room to add something.
    Drag(frame, CPoint(layout.HorizontalBar().left + 30, layout.HorizontalBar().top + 5),
         layout.HorizontalBar().BottomRight());
    EXPECT_GT(layout.VisibleSpan().endMs, 120000);
}

TEST_F(Timeline, RowsScrollAndANewProjectStartsAtTheTop)
{
    const TimelineLayout& layout = timeline.Layout();
    // The height leaves room for three rows and the scroll bar, so the other tracks can only be
    // reached with the wheel.
    timeline.Move(CRect(0, 0, 700, layout.Row(3).top + layout.HorizontalBar().Height()));
    Press(IDC_TOOL_ZOOM_IN);
    TurnWheel(timeline, At(Main, 1000), -20);
    // After scrolling down as far as possible, the lowest visible row must be that of the last
    // track.
    Click(timeline, CPoint(60, layout.TrackArea().bottom - 10));
    EXPECT_EQ(project.CurrentTrackIndex(), Overlays);
    TakePicture(timeline, "timeline-small");
    project.New({});
    EXPECT_EQ(layout.ScrollPosition(), CPoint());
    EXPECT_EQ(layout.Zoom(), 1);

    // When the main window is minimised, Windows gives the timeline this size.
    timeline.Move(CRect(0, 0, 30, 20));
    project.SetPlayPosition(5000);
    // Neither the new position nor the painting may fail when there is no room for the tracks.
    UpdateWindow(timeline);
}

// After a caption, a quiz or a sound was added, its track is the current one.
TEST_F(Timeline, AFileGoesToATrackThatAcceptsIt)
{
    const CString film = folder.path + "\\film.mp4", silent = folder.path + "\\silent.mp4",
                  sound = folder.path + "\\voice.wav";
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(film));
    ASSERT_TRUE((TestClip{.seconds = 2, .sampleRate = 0}.Write(silent)));
    ASSERT_TRUE(TestClip{.options = ""}.Write(sound));
    const struct
    {
        int current;
        CString path;
        // A silent film isn't put on the sound track, although that is the current one. On the
        // upper video track, a film stays there and doesn't go to the first one.
        int target;
    } drops[]{{Captions, film, Main},
              {Quizzes, film, Main},
              {Sounds, silent, Main},
              {Captions, sound, Sounds},
              {Overlays, film, Overlays}};
    for (const auto& [current, path, target] : drops) {
        project.New({});
        Load({Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Text, TrackType::Callout,
                                    TrackType::Cursor, TrackType::Survey, TrackType::Video})});
        project.SelectTrack(current);
        Drop(path);
        EXPECT_EQ(SpansOn(target).size(), 1u) << path << " for track " << current;
    }
    // Without a video track, it gets one.
    project.New({});
    project.SelectTrack(Main);
    // The first press removes the empty video track, as there is no element to delete. The command
    // then removes another track.
    Press(IDC_TOOL_DELETE);
    EXPECT_EQ(project.GetCurrentSequence().TrackCount(), 5);
    Command(ID_TRACK_DELETE);
    EXPECT_EQ(project.GetCurrentSequence().TrackCount(), 4);
    Drop(film);
    EXPECT_EQ(project.GetCurrentSequence().tracks[0].trackType, TrackType::Video);
    EXPECT_EQ(SpansOn(0).size(), 1u);
    // The new track and its clip belong to one step, so a single Undo removes both.
    project.Undo();
    EXPECT_EQ(project.GetCurrentSequence().TrackCount(), 4);
}

// While a file is being read, the timeline shows a placeholder, and repeated clicks on the same
// file add it only once.
TEST_F(Timeline, AFileOnASlowDiskIsShownAndAddedOnce)
{
    const CString film = folder.path + "\\slow.mp4";
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(film));
    project.New({});
    // Gives the timeline some time, paints it and returns the colour of a pixel just inside the
    // place where the clip will start. Any change there shows that something is drawn.
    const auto picture = [this] {
        PumpMessages(800);
        UpdateWindow(timeline);
        return GetPixel(CClientDC(timeline), timeline.Layout().XOf(0) + 1,
                        timeline.Layout().Row(Main).top + 1);
    };
    const COLORREF empty = picture();
    // The file can't be read until Release, which makes the import slow in a controlled way.
    HeldFile disk(film);
    for (int click = 0; click < 3; ++click) project.DropMedia(film);
    EXPECT_NE(picture(), empty);
    TakePicture(timeline, "timeline-loading");
    disk.Release();
    WaitUntil([&] { return !timeline.IsImporting(); });
    EXPECT_EQ(SpansOn(Main).size(), 1u);
}

// A clip that is still loading is the latest thing the user has done, so Undo must take it back
// first and leave the marker alone.
TEST_F(Timeline, UndoDropsAClipThatIsStillLoading)
{
    const CString film = folder.path + "\\slow.mp4";
    ASSERT_TRUE(TestClip{.seconds = 2}.Write(film));
    project.New({});
    project.AddMarkerAtPosition();
    const ProjectContent before = project.Content();
    HeldFile disk(film);
    project.DropMedia(film);
    Press(IDC_TOOL_UNDO);
    disk.Release();
    // The file could be read from now on. The pause shows that the import doesn't deliver the clip
    // after all.
    PumpMessages(500);
    EXPECT_EQ(project.Content(), before);
    // The second press reaches the marker, so the clip hasn't left a step of its own.
    Press(IDC_TOOL_UNDO);
    EXPECT_TRUE(project.Content().markers.empty());

    Drop(film); // the same one can be added again
    EXPECT_EQ(SpansOn(Main).size(), 1u);
}

// The clip was to go to the end of the film, at 60000 ms. If the film becomes shorter before the
// clip is there, its place must move as well.
TEST_F(Timeline, TheFilmCanBeEditedWhileAClipIsLoading)
{
    const CString film = folder.path + "\\slow.mp4";
    ASSERT_TRUE((TestClip{.seconds = 2, .sampleRate = 0}.Write(film)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio})};
    PutTitleAndTwoFilms(content.sequence);
    Load(content);
    project.SetPlayPosition(project.GetDuration());
    HeldFile disk(film);
    project.DropMedia(film);
    project.Select({Item, 0, Main});
    Press(IDC_TOOL_DELETE);
    const Spans edited{{0, 30000}, {30000, 50000}};
    EXPECT_EQ(SpansOn(Main), edited);
    // Here, an edit was made after the file was dropped, so Undo takes back this edit and the
    // import goes on.
    Press(IDC_TOOL_UNDO); // the latest edit, not the clip
    EXPECT_EQ(project.Content(), content);
    Press(IDC_TOOL_REDO);
    disk.Release();
    WaitUntil([&] { return !timeline.IsImporting(); });
    // The title of 10000 ms is gone, so the end is at 50000 ms now. The clip follows there,
    // without a gap.
    EXPECT_EQ(SpansOn(Main), (Spans{edited[0], edited[1], {50000, 52000}}));
}

TEST_F(Timeline, AClipThatIsLoadingStaysAboveTheFilmIfATrackIsAdded)
{
    const CString film = folder.path + "\\slow.mp4";
    ASSERT_TRUE((TestClip{.seconds = 2, .sampleRate = 0}.Write(film)));
    ProjectContent content{Sequence::WithTracks({TrackType::Video, TrackType::Audio, TrackType::Video})};
    PutTitleAndTwoFilms(content.sequence);
    Load(content);
    const Spans before = SpansOn(Main);
    project.SelectTrack(2);
    HeldFile disk(film);
    project.DropMedia(film);
    // The new track changes the index of the chosen one from 2 to 3 while the file is still being
    // read. By its old index, the clip would be on the wrong track.
    project.Change([](ProjectContent& edited) { edited.sequence.AddTrack(1, TrackType::Video); });
    disk.Release();
    WaitUntil([&] { return !timeline.IsImporting(); });
    EXPECT_EQ(SpansOn(Main), before);
    EXPECT_EQ(SpansOn(3), (Spans{{0, 2000}}));
}

// The end of the project may be that of a long piece of music. A film that is added there would
// leave a black gap, so it goes to the end of the pictures instead.
TEST_F(Timeline, AClipAddedAtTheEndFollowsThePicturesAndNotTheMusic)
{
    const CString film = folder.path + "\\film.mp4", music = folder.path + "\\music.wav";
    ASSERT_TRUE((TestClip{.seconds = 2, .sampleRate = 0}.Write(film)));
    ASSERT_TRUE((TestClip{.seconds = 9, .options = "-vn"}.Write(music)));
    project.New({});
    Drop(film);
    Drop(music);
    const auto addAtEnd = [&](const CString& path) {
        project.SetPlayPosition(project.GetDuration());
        Drop(path);
    };
    addAtEnd(film);
    // The project lasts 9000 ms because of the music, but the second film starts at 2000 ms, where
    // the first one ends.
    EXPECT_EQ(SpansOn(Main), (Spans{{0, 2000}, {2000, 4000}}));
    project.Change([](ProjectContent& content) {
        // The first caption covers everything and doesn't count. The second one starts where the
        // pictures end and is meant for a black screen, so the next film waits until it is over,
        // at 5000 ms.
        content.captions = {{.durationMs = 9000, .style{.text = "over all"}},
                            {.startMs = 4000, .durationMs = 1000, .style{.text = "on black"}}};
    });
    addAtEnd(film);
    EXPECT_EQ(SpansOn(Main).back(), (TimeSpan{5000, 7000}));
    // For a sound, the end of the music is the right place, so it follows at 9000 ms.
    addAtEnd(music);
    EXPECT_EQ(SpansOn(Sounds), (Spans{{0, 9000}, {9000, 18000}}));
    EXPECT_EQ(messages, CStringArray());
}

TEST_F(Timeline, ADroppedFilmBringsItsSoundAndOtherFilesAreRefused)
{
    // The name has letters of two scripts, so a path that is converted wrongly on its way to the
    // reader would make the import fail.
    const CString film = folder.path + "\\Führung 录像.mp4", sound = folder.path + "\\voice.wav";
    ASSERT_TRUE(TestClip{.seconds = 20}.Write(film));
    ASSERT_TRUE(TestClip{.options = ""}.Write(sound));
    ASSERT_TRUE(ReplaceWholeFile(folder.path + "\\notes.txt", "No film"));
    project.New({});
    Drop(film);
    ASSERT_EQ(SpansOn(Main), (Spans{{0, 20000}}));
    EXPECT_EQ(SpansOn(Sounds), SpansOn(Main));
    EXPECT_EQ(project.GetCurrentSequence().videoFormat.width, 320);
    const ProjectContent placed = project.Content();

    // The new sound gets its own track, and the sound of the film stays where it is.
    for (const int current : {Sounds, Main}) {
        // The play position is 0, where the sound track already has the sound of the film. The new
        // one can't go there, whichever track is current.
        project.SelectTrack(current);
        Drop(sound);
        EXPECT_EQ(project.CurrentTrackIndex(), current);
        ASSERT_EQ(SpansOn(Sounds + 1).size(), 1u);
        EXPECT_EQ(ItemOn(Sounds + 1, 0).sourcePath, sound);
        EXPECT_EQ(SpansOn(Sounds), SpansOn(Main));
        project.Undo();
    }

    const CString notes = folder.path + "\\notes.txt";
    // The share mode is 0, so nobody else can open the file meanwhile. The message must differ
    // from the one for a file that can be read but isn't a film.
    CHandle held = OpenFileHandle(notes, GENERIC_READ, 0, OPEN_EXISTING);
    Drop(notes);
    held.Reset();
    Drop(notes);
    EXPECT_EQ(project.Content(), placed);
    EXPECT_EQ(messages, (CStringArray{LoadText(IDS_FILE_NOT_READABLE_NOW) + "\n" + notes,
                                      LoadText(IDS_NO_MEDIA_FILE) + "\n" + notes}));

    ProjectContent shown = SampleContent();
    // The picture below should show a real film, so the first clip of the sample gets the path of
    // the file that exists.
    shown.sequence.tracks[Main].items[0].sourcePath = film;
    Load(shown);
    project.Select({Item, 2, Main});
    project.SetPlayPosition(33000);
    MoveMouse(timeline, OnRuler(90000));
    PumpMessages(500);
    TakePicture(timeline, "timeline");

    // A file that is still being read is dropped when another project is opened.
    project.SelectTrack(Main);
    project.DropMedia(film);
    project.New({});
    // The import ends without adding its clip. A clip that arrived late would give the new project
    // a length.
    WaitUntil([&] { return !timeline.IsImporting(); });
    EXPECT_EQ(project.GetDuration(), 0);
}

} // namespace
