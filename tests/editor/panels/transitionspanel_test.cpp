/*
 * Drives the transitions page of a running editor with keys, clicks and commands, and checks the
 * project content, the pixels of the preview and the storyboard's selection. The fixture supplies
 * two clips of 10 seconds, the first red at the upper left and green at the upper right, the
 * second yellow, so two pixels tell how far a wipe has come. A handler for the dialog has to be
 * set before the command that opens it. Undo then shows how changes were grouped into steps.
 */
#include "editor/panels/transitions/transitionspanel.h"

#include "editor/app/resource.h"
#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/dialogs/transitions/resource.h"
#include "editor/panels/transitions/resource.h"
#include "editor/project/resource.h"
#include "editor/timeline/resource.h"
#include "framework/resources.h"
#include "tests/editor/panels/editorwithclips.h"
#include "tests/support/waiting.h"

namespace {

// Index in libraries.transitions and likewise in the dialog's grid. ChooseWipe counts on the same
// order in both: from the first entry it presses the right arrow this many times.
constexpr int WipeRight = 3;

class TransitionsPage : public EditorWithClips
{
protected:
    TransitionsPanel& Panel() { return *Find<TransitionsPanel>(Window()); }
    Storyboard& Board() { return *Find<Storyboard>(Panel()); }
    const std::optional<TransitionItem>& TransitionOf(int clip)
    {
        return FirstTrack().items[clip].itemTransition;
    }
    TransitionItem Wipe(int64_t ms) const { return {libraries.transitions[WipeRight].key, WipeRight, ms}; }
    static void ChooseWipe()
    {
        PressKey(VK_HOME);
        for (int i = 0; i < WipeRight; ++i) PressKey(VK_RIGHT);
    }
};

TEST_F(TransitionsPage, AChoiceIsPreviewedAndOnlyOkKeepsIt)
{
    Command(ID_VIEW_TRANSITIONS);
    // Cancel comes first, while clip 0 has no transition yet, so this round proves that a
    // previewed choice is taken back. The OK round leaves the transition that the rest of the test
    // reads.
    for (const int button : {IDCANCEL, IDOK}) {
        WhenDialogOpens([&](CWnd& dialog) {
            EXPECT_EQ(LayoutFaults(dialog), "");
            EXPECT_EQ(dialog.ItemText(IDC_TRANSITION_SECONDS), "4 s");
            dialog.Send(WM_COMMAND, IDC_TRANSITION_PREVIEW);
            EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n"));
            EXPECT_FALSE(IsWindowEnabled(dialog.Item(IDC_TRANSITION_DURATION)))
                << "It would change nothing yet.";
            ChooseWipe();
            // The preview shows the choice while the dialog is still open. In the middle of the
            // wipe, the incoming yellow clip covers the left half, and the green of the outgoing
            // clip is still there at 75 percent.
            EXPECT_EQ(ColorAt(25, 25), Colors::Yellow);
            EXPECT_EQ(ColorAt(75, 25), Colors::Green);
            SlideTo(dialog.Item(IDC_TRANSITION_DURATION), VK_HOME);
            TakePicture(dialog, "transition-chooser");
            Click(dialog.Item(button));
        });
        PageCommand(ID_SET_TRANSITION);
        EXPECT_EQ(TransitionOf(0).has_value(), button == IDOK);
        // OK moves the position to the middle of the transition. That takes up the last 2000 ms of
        // clip 0, from 8000 to 10000, so its middle is 9000.
        EXPECT_EQ(Project().PlayPosition(), button == IDOK ? 9000 : 0);
    }
    EXPECT_EQ(Reopened().sequence.tracks[0].items[0].itemTransition, Wipe(2000));
    EXPECT_FALSE(TransitionOf(1));

    // The page shows the transition with the pictures of the clips. At first it is half finished.
    const auto shows = [&](uint32_t left, uint32_t right) {
        return WaitUntil([&] {
            const PixelImage& shown = Panel().View().Shown();
            const auto at = [&](int x) {
                return shown.At(shown.Width() * x / 4, shown.Height() / 4) & 0xFFFFFF;
            };
            return at(1) == left && at(3) == right;
        });
    };
    EXPECT_TRUE(shows(Colors::Yellow, Colors::Green));
    TakePicture(Panel(), "transitions-page");
    PageCommand(ID_PREVIEW_TRANSITION);
    EXPECT_TRUE(shows(Colors::Yellow, Colors::Yellow));

    PageCommand(ID_REMOVE_TRANSITION);
    EXPECT_FALSE(Reopened().sequence.tracks[0].items[0].itemTransition);
    // Removing and setting are one undo step apiece: the first Undo brings the wipe back, the
    // second leaves clip 0 without a transition.
    Project().Undo();
    EXPECT_EQ(TransitionOf(0), Wipe(2000));
    Project().Undo();
    EXPECT_FALSE(TransitionOf(0));
}

TEST_F(TransitionsPage, AnUprightFilmKeepsItsShape)
{
    Project().Change([](ProjectContent& content) {
        // The clip takes the strip from 35 to 65 percent of the width. Samples at 40 and 60
        // percent hit its red and green parts; 20 percent lies in the black margin.
        content.sequence.tracks[0].items[0].pictureProps.placement = {35, 0, 30, 100};
    });
    Command(ID_VIEW_TRANSITIONS);
    const auto colorAt = [&](int percent) {
        const PixelImage& shown = Panel().View().Shown();
        return shown.At(shown.Width() * percent / 100, shown.Height() / 4) & 0xFFFFFF;
    };
    EXPECT_TRUE(WaitUntil([&] { return colorAt(40) == Colors::Red; }));
    EXPECT_EQ(colorAt(60), Colors::Green);
    EXPECT_EQ(colorAt(20), Colors::Black);
    TakePicture(Panel(), "transitions-upright");
}

TEST_F(TransitionsPage, TheClipThatIsSelectedOnTheTimelineGetsTheTransition)
{
    Project().Change([](ProjectContent& content) {
        std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
        clips.push_back(Clip(ItemKind::Picture, 20000, 10000, clips[0].sourcePath));
    });
    Command(ID_VIEW_TRANSITIONS);
    Project().Select({ElementKind::Item, 1, 0});
    WhenDialogOpens([&](CWnd& dialog) {
        ChooseWipe();
        Click(dialog.Item(IDOK));
    });
    PageCommand(ID_SET_TRANSITION);
    EXPECT_FALSE(TransitionOf(0));
    EXPECT_TRUE(TransitionOf(1));
}

TEST_F(TransitionsPage, ShowsThePicturesEvenIfTheFirstTrackIsEmpty)
{
    Project().Change([](ProjectContent& content) {
        std::vector<Track>& tracks = content.sequence.tracks;
        const int upper = content.sequence.AddTrack(content.sequence.TrackCount(), TrackType::Video);
        std::swap(tracks[upper].items, tracks[0].items);
        tracks[upper].trackName = "Film";
        tracks[upper].locked = true;
    });
    Project().SelectTrack(0);
    Command(ID_VIEW_TRANSITIONS);
    PageCommand(ID_SET_TRANSITION);
    // The clips now lie on the locked upper track, while the empty track 0 is selected. The page
    // still works on the clips, so the command is refused with the name of their track.
    EXPECT_EQ(TakeMessages(), LoadText(IDS_OTHER_TRACK_IS_LOCKED) + "\nFilm");
}

TEST_F(TransitionsPage, TheTransitionOnTheTimelineOpensAChoiceForOneOrAll)
{
    const TransitionItem other{libraries.transitions[9].key, 9, 3000};
    Project().Change([&](ProjectContent& content) {
        std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
        clips.push_back(Clip(ItemKind::Picture, 20000, 10000, clips[0].sourcePath));
        clips[1].itemTransition = Wipe(6000);
        clips[2].itemTransition = other;
    });
    const struct
    {
        int box;
        // Clip 2 starts with type 9 and 3000 ms. The first box gives it the wipe but leaves 3000
        // ms, the second leaves type 9 but gives it 6000 ms.
        TransitionItem last;
    } cases[]{{IDC_TYPE_TO_ALL, Wipe(3000)}, {IDC_DURATION_TO_ALL, {other.typeName, 9, 6000}}};
    for (const auto& [box, last] : cases) {
        Project().Select({ElementKind::Transition, 1, 0});
        Project().NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(-1));
        bool answered = false;
        WhenDialogOpens([&](CWnd& dialog) {
            EXPECT_EQ(Find<LibraryGrid>(dialog)->Selected(), WipeRight);
            Click(dialog.Item(box));
            Click(dialog.Item(IDOK));
            answered = true;
        });
        ASSERT_TRUE(WaitUntil([&] { return answered; }));
        // Clip 0 had no transition of its own, so with either box it takes both type and duration
        // from clip 1.
        EXPECT_EQ(TransitionOf(0), Wipe(6000));
        EXPECT_EQ(TransitionOf(2), last);
        Project().Undo();
    }
    // After the last clip, a transition changes to black.
    Project().Change(
        [&](ProjectContent& content) { content.sequence.tracks[0].items[2].itemTransition = Wipe(2000); });
    Project().SetPlayPosition(29000);
    EXPECT_EQ(ColorAt(25, 25), Colors::Black);
    EXPECT_EQ(ColorAt(75, 25), Colors::Green);
}

TEST_F(TransitionsPage, UndoingAnInsertionKeepsTheSelectedMarker)
{
    Project().Change(
        [&](ProjectContent& content) { content.sequence.tracks[0].items[1].itemTransition = Wipe(2000); });
    Command(ID_VIEW_TRANSITIONS);
    Project().Change([](ProjectContent& content) {
        std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
        clips.insert(clips.begin(), Clip(ItemKind::Picture, 0, 5000, clips[1].sourcePath));
        for (size_t i = 1; i < clips.size(); ++i) clips[i].startMs += 5000;
    });
    Click(Board(), Board().MarkerRect(1).Center()); // it has no transition yet
    Project().SelectTrack(0);
    Project().Undo();
    // The insertion had shifted the former clip 0 to index 1, and the selection has to follow it
    // back to 0. If it stayed at 1, the removal below would hit the transition of the next clip.
    EXPECT_EQ(Board().Selected(), 0);
    PageCommand(ID_REMOVE_TRANSITION);
    EXPECT_TRUE(TransitionOf(1)) << "of the neighbour";
}

TEST_F(TransitionsPage, TheStoryboardHasPagesAndSurvivesRemovedClips)
{
    Command(ID_VIEW_TRANSITIONS);
    Project().Change([](ProjectContent& content) {
        // Splits at 500, 1000 and so on up to 9500 cut clip 0 into 20 parts. With the second clip
        // that makes 21, so marker 20 belongs to the last clip and slot 21 comes after it.
        for (int ms = 500; ms < 10000; ms += 500) content.sequence.tracks[0].SplitAt(ms);
    });
    Storyboard& board = Board();
    Click(board, board.PageButtonRect(3).Center());
    EXPECT_EQ(board.SlotRect(21).Common(board.ClientRect()), board.SlotRect(21));
    Click(board, board.MarkerRect(20).Center());
    EXPECT_EQ(board.Selected(), 20);
    Click(board, board.PageButtonRect(0).Center());
    EXPECT_GT(board.SlotRect(0).left, 0);

    Project().Undo();
    EXPECT_EQ(board.Selected(), 1);
    Project().New({});
    for (const int command : {ID_SET_TRANSITION, ID_PREVIEW_TRANSITION, ID_REMOVE_TRANSITION}) {
        PageCommand(command);
        EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n"));
    }
}

} // namespace
