/*
 * Drives the dialog for a clip's picture settings with mouse and keys while the editor's film
 * stays visible beside it. A test prepares the project, Edit opens the dialog for one clip, and a
 * callback works in it. There, ColorAt reads the film at a point in per cent of the frame to check
 * the preview; after Edit returns, the tests look at what the project has kept.
 */
#include "editor/dialogs/clip/imagepropertiesdialog.h"

#include "editor/dialogs/clip/resource.h"
#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/timeline/resource.h"
#include "tests/editor/panels/editorwithclips.h"
#include "tests/support/waiting.h"

namespace {

class ImageProperties : public EditorWithClips
{
protected:
    // Send returns when the dialog has closed, so the callback must be set before it and has to
    // close the dialog itself. Mind the order: Edit takes the track first, Select the clip first.
    void Edit(int track, int clip, std::function<void(CWnd& dialog)> user)
    {
        Project().Select({ElementKind::Item, clip, track});
        WhenDialogOpens(user);
        Find<TimelineWindow>(Window())->Send(WM_COMMAND, IDC_TOOL_PROPERTIES);
    }
    static void ShowTab(CWnd& dialog, int tab)
    {
        CRect rect;
        SendMessageW(dialog.Item(IDC_IMAGE_TABS), TCM_GETITEMRECT, tab, LPARAM(&rect));
        Click(dialog.Item(IDC_IMAGE_TABS), rect.Center());
    }
    // Rows count from 0 on the page now shown, so the same number means another setting after
    // ShowTab.
    static HWND Row(CWnd& dialog, int row) { return Find<PropertyListPage>(dialog)->Item(FirstRow + row); }
    void Look(CWnd& dialog, const char* name)
    {
        WaitUntil([&] { return Find<PictureViewPanel>(dialog)->Frame() != nullptr; });
        EXPECT_EQ(LayoutFaults(dialog), "") << name;
        const auto* rows = Find<PropertyListPage>(dialog);
        EXPECT_EQ(rows ? LayoutFaults(*rows) : "", "") << name;
        EXPECT_LT(HiddenPartOfPreview(dialog), 0.2) << name;
        TakePicture(dialog, name);
    }
};

TEST_F(ImageProperties, EveryTabPreviewsItsChangesAndOnlyOkKeepsThem)
{
    const ProjectContent before = Project().Content();
    for (const bool keep : {false, true}) {
        Project().SetPlayPosition(15000);
        Edit(0, 0, [&](CWnd& dialog) {
            PictureViewPanel& crop = *Find<PictureViewPanel>(dialog);
            // Keeps the upper 40 per cent, which the film shows in the middle, from 30 to 70 per
            // cent of its height. So 65 is inside the picture and 90 in the black bar below.
            Drag(crop, PercentPoint(crop.frameRect, 50, 100), PercentPoint(crop.frameRect, 50, 40));
            EXPECT_EQ(ColorAt(25, 65), Colors::Red);
            EXPECT_EQ(ColorAt(25, 90), Colors::Black) << "the part keeps its shape";
            SlideTo(Row(dialog, 1), VK_RIGHT); // "Flip"
            EXPECT_EQ(ColorAt(25, 65), Colors::Green);
            Look(dialog, "video-settings-frame");

            ShowTab(dialog, 2);
            SetFocus(*Find<LibraryGrid>(dialog));
            PressKey(VK_END);
            SlideTo(Row(dialog, 0), VK_NEXT); // "Left"
            EXPECT_EQ(ColorAt(1, 50), Colors::Black);
            Look(dialog, "video-settings-mask");

            ShowTab(dialog, 1);
            SetFocus(*Find<LibraryGrid>(dialog));
            PressKey(VK_END);
            Look(dialog, "video-settings-motion");
            keep ? Click(dialog.Item(IDOK))
                 : Click(dialog, {dialog.ClientRect().right - dialog.Scale(16), dialog.Scale(17)});
        });
        EXPECT_EQ(Project().Content() != before, keep);
        EXPECT_EQ(Project().PlayPosition(), keep ? 0 : 15000);
    }
    const TimelineItem saved = Reopened().sequence.tracks[0].items[0];
    EXPECT_EQ(saved, FirstTrack().items[0]);
    EXPECT_EQ(saved.pictureSettings.motionName, libraries.motions.entries.back().key);
    EXPECT_EQ(saved.pictureSettings.mask.name, libraries.masks.entries.back().key);

    Edit(0, 0, [](CWnd& dialog) { Click(dialog.Item(IDOK)); });
    Project().Undo(); // the changes on all tabs are one step, and OK without a change adds none
    EXPECT_EQ(Project().Content(), before);
}

TEST_F(ImageProperties, ShowsAClipThatBeginsBetweenTwoFrames)
{
    // The second clip begins at 9990, inside the frame that began at 9960. Taken at the start of
    // that frame, the picture would come from the first clip.
    Project().Change([](ProjectContent& content) {
        std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
        clips[0].lengthMs = clips[1].startMs = 9990; // a frame has begun at 9960
    });
    Edit(0, 1, [&](CWnd& dialog) {
        const PictureViewPanel& crop = *Find<PictureViewPanel>(dialog);
        EXPECT_TRUE(WaitUntil(
            [&] { return crop.Frame() && (crop.Frame()->At(20, 20) & 0xFFFFFF) == Colors::Yellow; }));
        EXPECT_EQ(ColorAt(20, 20), Colors::Yellow) << "so does the film beside the dialog";
        Click(dialog.Item(IDCANCEL));
    });
}

TEST_F(ImageProperties, WhatLiesOnACroppedPictureStaysOnItsPart)
{
    Project().Change([](ProjectContent& content) {
        content.callouts = {{.startMs = 1000, .rect = {10, 10, 20, 20}}};
        // A copy, so it stays valid when AddTrack enlarges the list of tracks. It gets the
        // callout's place, so one expected result serves for both.
        TimelineItem box = content.sequence.tracks[0].items[1];
        box.startMs = 1000;
        box.lengthMs = 2000;
        box.pictureProps.placement = content.callouts[0].rect;
        content.sequence.tracks[content.sequence.AddTrack(1, TrackType::Video)].items = {box};
    });
    Edit(0, 0, [&](CWnd& dialog) {
        PictureViewPanel& crop = *Find<PictureViewPanel>(dialog);
        Drag(crop, PercentPoint(crop.frameRect, 50, 100), PercentPoint(crop.frameRect, 50, 50));
        Click(dialog.Item(IDOK));
    });
    // The remaining half of the picture moves to the middle of the frame.
    const ProjectContent& content = Project().Content();
    for (const FloatRect& rect :
         {content.callouts.at(0).rect, content.sequence.tracks[1].items.at(0).pictureProps.placement}) {
        // The upper half, 0 to 50, moves to 25 to 75. What was at 10 is now at 10 + 25 = 35, with
        // its height and its x unchanged.
        EXPECT_NEAR(rect.y, 35, 1);
        EXPECT_NEAR(rect.height, 20, 0.1);
        EXPECT_NEAR(rect.x, 10, 0.1);
    }
}

TEST_F(ImageProperties, ACroppedPictureIsNotDistortedInTheDialog)
{
    const auto shapeOf = [](const CRect& rect) { return double(rect.Width()) / rect.Height(); };
    double uncut = 0;
    Edit(0, 0, [&](CWnd& dialog) {
        PictureViewPanel& crop = *Find<PictureViewPanel>(dialog);
        uncut = shapeOf(crop.frameRect);
        Drag(crop, PercentPoint(crop.frameRect, 50, 100), PercentPoint(crop.frameRect, 50, 50));
        ShowTab(dialog, 1);
        EXPECT_TRUE(WaitUntil([&] {
            // The remaining half fills 25 to 75 per cent of the height, so a point at a tenth must
            // be black. A picture stretched over the frame would have colour there.
            const auto film = Find<PictureViewPanel>(dialog)->Frame();
            return film && (film->At(film->Width() / 2, film->Height() / 10) & 0xFFFFFF) == Colors::Black;
        })) << "there is a bar above the rest of the picture";
        Click(dialog.Item(IDOK));
    });
    Edit(0, 0, [&](CWnd& dialog) {
        EXPECT_NEAR(shapeOf(Find<PictureViewPanel>(dialog)->frameRect), uncut, 0.05);
        Click(dialog.Item(IDOK));
    });
}

TEST_F(ImageProperties, APictureInPictureGetsAColourKeyShadowFrameAndRotation)
{
    Project().Change([](ProjectContent& content) {
        // The overlay covers 30 to 70 per cent of the frame both ways, on top of the yellow clip.
        // Its own point 75, 25 is therefore at 30 + 0.4 * 75 = 60 and 30 + 0.4 * 25 = 40 in the
        // film.
        TimelineItem overlay = content.sequence.tracks[0].items[0];
        overlay.startMs = 10000;
        overlay.pictureProps.placement = {30, 30, 40, 40};
        content.sequence.tracks[content.sequence.AddTrack(1, TrackType::Video)].items = {overlay};
    });
    Edit(1, 0, [&](CWnd& dialog) {
        const auto showSide = [&](int tab) {
            Click(Find<ColorPalettePage>(dialog)->Item(IDC_PIP_SIDE_TAB + tab));
        };
        Look(dialog, "video-settings-frame"); // the picture from which the colour is picked must be visible
        ShowTab(dialog, 3);
        // The command sent below returns after the colour picker has closed, so the click must
        // already be queued. Until the picker is the active window, the function posts itself
        // again. It is captured by reference and must therefore outlive the last post.
        std::function<void()> pick = [&] {
            auto* picker = dynamic_cast<PickColorDialog*>(CWnd::FromHandle(GetActiveWindow()));
            picker ? Click(*picker, PercentPoint(picker->PictureRect(), 75, 25)) : dialog.Post(pick);
        };
        dialog.Post(pick);
        SendMessageW(GetParent(Row(dialog, 0)), WM_COMMAND, FirstRow, 0);
        EXPECT_EQ(ColorAt(60, 40), Colors::Yellow);
        SlideTo(Row(dialog, 1), VK_NEXT);
        EXPECT_EQ(ColorAt(60, 40), Colors::Yellow);
        EXPECT_EQ(ColorAt(40, 40), Colors::Red);
        Look(dialog, "video-settings-key");

        showSide(1);
        // The point 25, 25 lies outside the overlay's corner at 30, 30. Home then takes this
        // side's setting back, so the black at 75, 50 comes from the next side alone.
        SlideTo(Row(dialog, 0), VK_END);
        EXPECT_EQ(ColorAt(25, 25), Colors::Black);
        SlideTo(Row(dialog, 0), VK_HOME);
        showSide(2);
        SlideTo(Row(dialog, 0), VK_END);
        EXPECT_EQ(ColorAt(75, 50), Colors::Black);
        Look(dialog, "video-settings-border");

        showSide(3);
        Click(Row(dialog, 0));
        EXPECT_EQ(ColorAt(40, 40), Colors::Blue);
        EXPECT_EQ(WindowText(Row(dialog, 1)), "-270");
        // One turn clockwise has brought the lower left blue quarter to the upper left. Two steps
        // more end at three turns, with red at the lower left.
        for (int i = 0; i < 2; ++i) SendMessageW(GetParent(Row(dialog, 1)), WM_COMMAND, FirstRow + 1, 0);
        EXPECT_EQ(ColorAt(40, 60), Colors::Red);
        Look(dialog, "video-settings-rotate");
        Click(dialog.Item(IDOK));
    });
    // Fields not named here must have their defaults, so a setting left over from the first side
    // would fail the comparison.
    const PictureStyle expected{
        .keyColor = RGB(0, 255, 0), .keyLevel = 30, .border{.distance = 30}, .quarterTurns = 3};
    EXPECT_EQ(Reopened().sequence.tracks[1].items[0].pictureSettings, expected);
}

} // namespace
