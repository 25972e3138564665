/*
 * Tests how records are moved and resized in the preview with the mouse and the keys, and how many
 * undo steps that takes. ShownCanvas lays a small clip over the main one. Its At turns percentages
 * of the frame into points for the simulated mouse, and Place reads the result back in
 * percentages, so a drag by 10 should change a place by 10. The first five tests send input to the
 * canvas and then examine the project. The last one works without a canvas: it calls
 * MovableOverlaysAt, PlaceOverlay and PlaceOfOverlay on sample content, and its steps build on
 * each other.
 */
#include <gtest/gtest.h>

#include "editor/effects/frames/effectid.h"
#include "editor/preview/overlayplaces.h"
#include "tests/editor/preview/shownpreview.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/picture.h"

namespace {

using enum ElementKind;

// Adds a second clip above the first one.
struct ShownCanvas : ShownPreview
{
    ShownCanvas() : ShownPreview(10)
    {
        project.Change([&](ProjectContent& content) {
            // The new track has to get the index that overlay contains, 5, because Place and the
            // selection checks look for the clip there.
            const int track = content.sequence.AddTrack(overlay.track, TrackType::Video);
            // A copy of the main clip with its own placement. It covers 20 to 60 percent in both
            // directions, so (40, 40) hits it and (90, 90) doesn't.
            TimelineItem item = content.sequence.tracks[0].items[0];
            item.pictureProps.placement = {20, 20, 40, 40};
            content.sequence.tracks[track].items = {item};
        });
    }

    CPoint At(int x, int y) const
    {
        // Asked for on each call, so that the points fit the current layout. In a video 640 pixels
        // wide, 50 percent is 320 pixels from its left edge.
        const CRect video = bar.VideoRect();
        return video.TopLeft() + CPoint(MulDiv(video.Width(), x, 100), MulDiv(video.Height(), y, 100));
    }
    CString Place(const Element& element) const
    {
        const FloatRect place = PlaceOfOverlay(project.Content(), project.PlayPosition(), element);
        // The mouse moves by whole pixels, so a place can miss the expected percentage by a
        // fraction. Rounding hides that.
        return Format("%.0f %.0f %.0f %.0f", place.x, place.y, place.width, place.height);
    }

    const Element overlay{Item, 0, 5};
};

} // namespace

TEST(PreviewCanvas, ADragIsPreviewedAndIsOneUndoStep)
{
    ShownCanvas editor;
    const ProjectContent before = editor.project.Content();
    Click(editor.canvas, editor.At(90, 90));
    EXPECT_NE(editor.project.Selection(), editor.overlay);
    Click(editor.canvas, editor.At(40, 40));
    EXPECT_EQ(editor.project.Selection(), editor.overlay);
    // A click without a movement selects, but must not edit anything.
    EXPECT_EQ(editor.project.Content(), before);

    // The mouse is still at (40, 40) from the click. The shift counts from there, not from the
    // previous move: (50, 45) gives 20 + 10 and 20 + 5, then (65, 50) gives 20 + 25 and 20 + 10.
    PressMouse();
    MoveMouse(editor.canvas, editor.At(50, 45));
    EXPECT_EQ(editor.Place(editor.overlay), "30 25 40 40");
    MoveMouse(editor.canvas, editor.At(65, 50));
    ReleaseMouse();
    // The clip now covers 45 to 85 and 30 to 70, so this grabs its bottom right corner. The size
    // grows by 10 and 20, and the top left corner stays.
    Drag(editor.canvas, editor.At(85, 70), editor.At(95, 90));
    EXPECT_EQ(editor.Place(editor.overlay), "45 30 50 60");
    TakePicture(editor.bar, "preview-canvas");

    // The test never saves, so a second project that reads the same file shows that the edits were
    // already written.
    TimelineProject reopened;
    ASSERT_TRUE(reopened.Open(editor.project.Files().Path()).opened);
    EXPECT_EQ(*reopened.Content().OverlayRect(editor.overlay),
              *editor.project.Content().OverlayRect(editor.overlay));

    // The first step takes back only the resizing. The second takes back the whole move, including
    // the place at which the mouse paused.
    editor.project.Undo();
    EXPECT_EQ(editor.Place(editor.overlay), "45 30 40 40");
    editor.project.Undo();
    EXPECT_EQ(editor.project.Content(), before);
}

TEST(PreviewCanvas, ACancelledDragChangesNothing)
{
    ShownCanvas editor;
    const ProjectContent before = editor.project.Content();
    // Runs a drag that is interrupted halfway, and returns the content after it. The mouse moves
    // on and is released after the interruption, because the rest of the gesture must not resume
    // the drag. Each call needs the content to equal "before" once the previous one has ended.
    const auto interrupted = [&](const std::function<void()>& interruption) {
        MoveMouse(editor.canvas, editor.At(40, 40));
        PressMouse();
        MoveMouse(editor.canvas, editor.At(60, 60));
        EXPECT_NE(editor.project.Content(), before);
        interruption();
        MoveMouse(editor.canvas, editor.At(70, 70));
        ReleaseMouse();
        return editor.project.Content();
    };
    EXPECT_EQ(interrupted([] { PressKey(VK_ESCAPE); }), before);
    EXPECT_EQ(interrupted([] { PressKey(VK_SPACE); }), before);
    editor.bar.OnControlButton(PlayerControlBar::Stop);
    // A new project replaces the content during the drag. The rest of the drag must leave it as
    // empty as a project that was just constructed.
    EXPECT_EQ(interrupted([&] { editor.project.New({}); }), TimelineProject().Content());
}

TEST(PreviewCanvas, MovesTheRecordThatIsSelectedAndNoOther)
{
    ShownCanvas editor;
    TimelineProject& project = editor.project;
    project.InsertCalloutItem({.durationMs = 500, .rect{70, 10, 20, 20}}); // already ended at the tested time
    project.SetPlayPosition(1000);
    const Element callout{Callout, project.InsertCalloutItem({.rect{70, 10, 20, 20}})};
    // Moves by -5 and +50, from 70, 10 to 65, 60. The first callout has the same rectangle, so it
    // would be hit here if its time weren't considered.
    Drag(editor.canvas, editor.At(80, 20), editor.At(75, 70));
    EXPECT_EQ(editor.Place(callout), "65 60 20 20");
    EXPECT_EQ(project.Content().callouts[0].rect, (FloatRect{70, 10, 20, 20}));
    PressKey(VK_LEFT);
    EXPECT_LT(project.Content().callouts[1].rect.x, 65);
    // While a record is selected, the arrow key moves it and not the play position.
    EXPECT_EQ(project.PlayPosition(), 1000);

    const Element caption{Caption, project.InsertCaptionItem({.style{.text = "Hello"}})};
    // The top left corner of the caption ends where the mouse is released, at 30, 70.
    Drag(editor.canvas, editor.At(10, 80), editor.At(30, 70));
    EXPECT_EQ(editor.Place(caption), "30 70 60 20");

    project.SelectTrack(0);
    const Element effect{ElementKind::EffectEntry, project.AddEffectAtPosition(EffectId::Blur, "Blur"), 0};
    // Pulls the top left corner of the blur to 70, 60, so that it covers the rest of the frame
    // down to 100, 100.
    Drag(editor.canvas, editor.At(0, 0), editor.At(70, 60));
    // Moves the blur by -10 and +11. It already touches the bottom of the frame, so it only moves
    // to the left and keeps its height of 40.
    Drag(editor.canvas, editor.At(90, 90), editor.At(80, 101));
    // A reference, so that each check below reads the rectangle as the latest key left it.
    const auto& blur = project.GetCurrentTrack()->effectSet.entries[effect.index];
    EXPECT_EQ(blur.rect, (PixelRect{60, 60, 90, 100}));
    // Its frame is stored in whole percentages, which are more than a pixel.
    PressKey(VK_LEFT);
    PressKey(VK_UP);
    EXPECT_EQ(blur.rect, (PixelRect{59, 59, 89, 99}));
    // With Shift, the key moves only the right edge, from 89 to 88, which makes the frame
    // narrower.
    PressKey(VK_LEFT, VK_SHIFT);
    EXPECT_EQ(blur.rect, (PixelRect{59, 59, 88, 99}));

    Click(editor.canvas, editor.At(5, 5));
    PressKey(VK_RIGHT);
    EXPECT_EQ(blur.rect, (PixelRect{59, 59, 88, 99})) << "beside it, the key goes to the next frame";
    EXPECT_GT(project.PlayPosition(), 1000);
}

// A key repeats thirty times a second, and only ten steps can be undone.
TEST(PreviewCanvas, AHeldKeyIsOneUndoStep)
{
    ShownCanvas editor;
    editor.project.InsertCalloutItem({.durationMs = 5000, .rect{60, 10, 20, 20}});
    const ProjectContent before = editor.project.Content();
    const auto x = [&] { return editor.project.Content().callouts[0].rect.x; };
    // The keys go to the focused window, and no click has given the canvas the focus. The callout
    // needs no selecting, as inserting it did that.
    SetFocus(editor.canvas);
    HoldKey(VK_LEFT, 15);
    const float moved = x();
    // One pixel is 100 / width percent. The limit is thus 16 steps of 0.9 pixels: in a video 720
    // pixels wide, x must fall below 60 - 2 = 58.
    EXPECT_LT(moved, 60 - 16 * 90.f / editor.bar.VideoRect().Width());
    const ProjectContent after = editor.project.Content();
    // Holding another key starts a step of its own, so the first undo leads back to "after" and
    // not to "before".
    HoldKey(VK_RIGHT, 3);
    EXPECT_GT(x(), moved);
    editor.project.Undo();
    EXPECT_EQ(editor.project.Content(), after);
    editor.project.Undo();
    EXPECT_EQ(editor.project.Content(), before);
}

// Ten pixels would otherwise use up the undo history.
TEST(PreviewCanvas, QuickTapsOnArrowKeysAreOneUndoStep)
{
    ShownCanvas editor;
    TimelineProject& project = editor.project;
    const Element callout{Callout, project.InsertCalloutItem({.durationMs = 5000, .rect{60, 10, 20, 20}})};
    SetFocus(editor.canvas);
    // Returns the number of steps that undo everything.
    const auto stepsOf = [&](const std::function<void()>& edit) {
        project.Select(callout);
        const ProjectContent before = project.Content();
        // Marks the place in the history at which the loop below stops, so that it doesn't take
        // back the edits of earlier calls.
        const uint64_t last = project.LastStep();
        edit();
        const ProjectContent after = project.Content();
        int steps = 0;
        while (project.LastStep() != last && project.Undo()) ++steps;
        EXPECT_EQ(project.Content(), before);
        // Restores the edits, which also tests Redo. The next call therefore starts with the
        // callout where this one left it.
        for (int i = 0; i < steps; ++i) project.Redo();
        EXPECT_EQ(project.Content(), after);
        return steps;
    };
    const auto tap = [](int times = 1) {
        // Mixes the directions (down, left, left, down and so on), because a change of direction
        // must not begin a new step.
        for (int i = 0; i < times; ++i) PressKey(i % 3 ? VK_LEFT : VK_DOWN);
    };
    // Without a limit, a slow computer can't split a series of taps into several steps.
    project.longestPauseBetweenTaps = INFINITE;
    EXPECT_EQ(stepsOf([&] { tap(12); }), 1);
    // A tap only joins taps directly before it. Both series have a renaming in front of them, so
    // there are two renamings and two series.
    EXPECT_EQ(stepsOf([&] {
                  project.Change([](ProjectContent& content) { content.callouts[0].name = "Arrow"; });
                  tap(2);
                  project.Change([](ProjectContent& content) { content.callouts[0].name = "Hint"; });
                  tap(2);
              }),
              4);
    // Neither a drag nor a held key absorbs the taps beside it, which makes drag, taps, hold and
    // taps four steps.
    EXPECT_EQ(stepsOf([&] {
                  Drag(editor.canvas, editor.At(65, 20), editor.At(60, 40));
                  tap(2);
                  HoldKey(VK_LEFT, 3);
                  tap(2);
              }),
              4);
    // Taps on different records stay separate. Changing the selection is no step itself, or there
    // would be more than two.
    EXPECT_EQ(stepsOf([&] {
                  project.Select(editor.overlay);
                  tap(2);
                  project.Select(callout);
                  tap(2);
              }),
              2);
    // Now any pause is too long, so each tap is a step.
    project.longestPauseBetweenTaps = 0;
    EXPECT_EQ(stepsOf([&] { tap(3); }), 3);
}

TEST(PreviewOverlays, AreTheVisibleUnlockedRecordsOfThePage)
{
    ProjectContent content = SampleContent();
    using Elements = std::vector<Element>;
    const Element picture{Item, 0, 6}, caption{Caption, 0}, callout{Callout, 0},
        effect{ElementKind::EffectEntry, 0, 0};
    // The track of the picture is still locked, so even the selected picture can't be moved.
    EXPECT_EQ(MovableOverlaysAt(content, 13000, Item, picture), Elements{});
    content.sequence.tracks[6].locked = false;
    // The clip on the main track is selected but isn't returned. Only the clip above it counts as
    // an overlay.
    EXPECT_EQ(MovableOverlaysAt(content, 13000, Item, {Item, 0, 0}), Elements{picture});
    EXPECT_EQ(MovableOverlaysAt(content, 13000, Caption, callout), (Elements{caption, callout}));
    EXPECT_EQ(MovableOverlaysAt(content, 3000, Callout, effect), Elements{});
    ProjectContent locked = content;
    // The lock of the first text track must hold for its captions even though another, unlocked
    // track shows them too. Callouts aren't affected.
    locked.sequence.tracks[locked.sequence.FindTrackOfType(TrackType::Text)].locked = true;
    locked.sequence.AddTrack(locked.sequence.TrackCount(), TrackType::Text); // shows the same captions
    EXPECT_EQ(MovableOverlaysAt(locked, 13000, Caption, callout), Elements{callout});
    // Blur has to come last, because the checks after the loop use the entry as a blur.
    for (const int id : {EffectId::Zoom, EffectId::CloseUp, EffectId::FlipVertical,
                         EffectId::Blur}) { // only the blur has a place in the frame
        content.sequence.tracks[0].effectSet.entries[0].effectId = id;
        EXPECT_EQ(MovableOverlaysAt(content, 40000, ElementKind::EffectEntry, effect),
                  id == EffectId::Blur ? Elements{effect} : Elements{});
    }

    // The user selects a clip to add an effect to it.
    EXPECT_EQ(MovableOverlaysAt(content, 13000, ElementKind::EffectEntry, picture), Elements{picture});

    ProjectContent zoomed = content;
    zoomed.InsertEffectEntry(0, {.startMs = 40000, .effectId = EffectId::Zoom});
    // A zoom at the same time makes the blur immovable, although the blur itself is unchanged.
    EXPECT_EQ(MovableOverlaysAt(zoomed, 40000, ElementKind::EffectEntry, effect), Elements{});

    // The clip fills the top right quarter. The blur is stored relative to the clip: x from 60 to
    // 80 becomes (60 - 50) / 50 = 20 to 60 percent, and y from 10 to 40 becomes 20 to 80.
    content.sequence.tracks[0].items[1].pictureProps.placement = {50, 0, 50, 50};
    PlaceOverlay(content, 40000, effect, {60, 10, 20, 30});
    EXPECT_EQ(content.sequence.tracks[0].effectSet.entries[0].rect, (PixelRect{20, 20, 60, 80}));
    EXPECT_EQ(PlaceOfOverlay(content, 40000, effect), (FloatRect{60, 10, 20, 30}));

    // The frame of a blur is where the clip shows it.
    content.sequence.tracks[0].items[1].pictureSettings.flipHorizontal = 1;
    // The stored 20 to 60 percent are mirrored to 40 to 80, which is 70 to 90 in the frame.
    // Placing the blur at 60 again must therefore store 40 to 80.
    EXPECT_EQ(PlaceOfOverlay(content, 40000, effect), (FloatRect{70, 10, 20, 30}));
    PlaceOverlay(content, 40000, effect, {60, 10, 20, 30});
    EXPECT_EQ(content.sequence.tracks[0].effectSet.entries[0].rect, (PixelRect{40, 20, 80, 80}));

    // An overlay may leave the frame except for 2 percent, so that the mouse can still reach it:
    // -8 + 10 = 2 on the left, and 100 - 98 = 2 at the bottom.
    PlaceOverlay(content, 13000, callout, {-500, 500, 10, 10});
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{-8, 98, 10, 10}));

    content.sequence.tracks[6].items[0].pictureProps = {.placement = {20, 20, 40, 40}};
    content.sequence.tracks[6].items[0].pictureSettings = {};
    PlaceOverlay(content, 13000, callout, {30, 30, 10, 10});
    // The picture moves by 20 to the right, and the callout that lies on it goes from 30 to 50.
    PlaceOverlay(content, 13000, picture, {40, 20, 40, 40});
    EXPECT_EQ(content.callouts[0].rect, (FloatRect{50, 30, 10, 10})) << "moves with its picture";

    // A still picture may also hide something on the clip below.
    const int above = content.sequence.AddTrack(7, TrackType::Video);
    TimelineItem badge = content.sequence.tracks[6].items[0];
    badge.itemKind = ItemKind::Picture;
    badge.pictureProps = {.placement = {50, 30, 10, 10}};
    content.sequence.tracks[above].items = {badge};
    const auto placeOfBadge = [&] { return content.sequence.tracks[above].items[0].pictureProps.placement; };
    // Shifts the badge by 50, to x = 100, and then by -70, to 30. If it were kept inside the frame
    // on the way, it would end at a wrong place.
    PlaceOverlay(content, 13000, picture, {90, 20, 40, 40});
    PlaceOverlay(content, 13000, picture, {20, 20, 40, 40});
    EXPECT_EQ(placeOfBadge(), (FloatRect{30, 30, 10, 10})) << "although it was outside the frame";
    // The picture becomes 2 times as wide and 1.5 times as high, and the badge is scaled with it:
    // x = 20 + 10 * 2 = 40, y = 20 + 10 * 1.5 = 35, and the size 10, 10 becomes 20, 15.
    PlaceOverlay(content, 13000, picture, {20, 20, 80, 60});
    EXPECT_EQ(placeOfBadge(), (FloatRect{40, 35, 20, 15}));
    // It hides something on the main track if that is visible below it.
    content.sequence.tracks[6].items[0].pictureProps.transparency = 50;
    PlaceOverlay(content, 13000, picture, {0, 0, 80, 60});
    EXPECT_EQ(placeOfBadge(), (FloatRect{40, 35, 20, 15}));
}
