/*
 * Checks the page for visual effects by using it as a user does: effects are added, changed by
 * drags on the picture, by sliders and in dialogs, and removed again. The page shows either a
 * chooser of thumbnails or the rows of the selected effect, so finding one or the other tells its
 * state. Results are read from the entries of the tracks, from single pixels of a rendered frame,
 * and from the project after saving and reopening it. Many tests also count undo steps, because
 * one gesture has to give one step.
 */
#include "editor/effects/frames/effectid.h"
#include "editor/panels/effects/effectspanel.h"

#include <dlgs.h>

#include "editor/app/resource.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/effects/frames/effectsettings.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/resource.h"
#include "tests/editor/panels/editorwithclips.h"
#include "tests/support/waiting.h"

namespace {

class EffectsPage : public EditorWithClips
{
protected:
    // Opens the page and handles the waiting messages, so that its window is there before the
    // first search. Find() skips hidden windows.
    EffectsPage()
    {
        Command(ID_VIEW_ZOOM);
        PumpMessages();
    }

    // Dereferenced without a check, so the page has to be visible. Rows() may return null, which
    // is how a test sees that no effect is open.
    EffectsPanel& Panel() { return *Find<EffectsPanel>(Window()); }
    EffectParameterRows* Rows() { return Find<EffectParameterRows>(Panel()); }
    // Refers to the entries in the project and so shows their current state. A test that compares
    // with an earlier state has to copy the entry first.
    const std::vector<EffectEntry>& Effects() { return FirstTrack().effectSet.entries; }
    static void TypeInto(CWnd& dialog, int id, const CString& text)
    {
        SetFocus(dialog.Item(id));
        // Selects the old text, so that typing replaces it.
        SendMessageW(dialog.Item(id), EM_SETSEL, 0, -1);
        TypeText(text);
    }
};

TEST_F(EffectsPage, AZoomIsAddedByADoubleClickAndDraggedOnThePicture)
{
    Project().SelectTrack(2); // the track of captions; the effect is still added to the video track
    Project().SetPlayPosition(2000);
    TakePicture(Panel(), "effects-chooser");
    DoubleClick(Panel().Item(IDC_EFFECT_CHOOSER), {40, 40});
    ASSERT_EQ(Effects().size(), 1u);
    EXPECT_EQ(Project().Content().SpanOf(Project().Selection()), (TimeSpan{2000, 7000}));

    PictureViewPanel& view = *Find<PictureViewPanel>(Panel());
    // The frame arrives later, and the drags need the place where it is shown.
    ASSERT_TRUE(WaitUntil([&] { return view.Frame() != nullptr; }));
    // The zoom keeps the aspect ratio of the picture and stays inside it.
    Drag(view, view.frameRect.TopLeft(), PercentPoint(view.frameRect, 60, 20));
    // The corner is dragged by 60 percent across and 20 down. The larger step counts for both
    // directions, which leaves 40 by 40.
    EXPECT_EQ(Effects()[0].rect, (PixelRect{60, 60, 100, 100}));
    Drag(view, PercentPoint(view.frameRect, 80, 80), PercentPoint(view.frameRect, 90, 5));
    // The drag by 10 and -75 would put the corner at (70, -15). It stops at the edges, at (60, 0),
    // and the size is kept.
    EXPECT_EQ(Effects()[0].rect, (PixelRect{60, 0, 100, 40}));
    // The zoomed area lies inside the green upper right quarter, so even the lower left of the
    // frame is green.
    EXPECT_EQ(ColorAt(10, 90), Colors::Green);
    PressKey(VK_DOWN);
    EXPECT_EQ(Effects()[0].rect, (PixelRect{60, 1, 100, 41}));
    Project().Undo();
    EXPECT_EQ(Reopened().sequence.tracks[0].effectSet, FirstTrack().effectSet);
    TakePicture(Panel(), "effects-zoom");

    // This is outside the effect. Changing a row has to bring the play position back to the start
    // of the effect, or the user wouldn't see the change.
    Project().SetPlayPosition(15000);
    SlideTo(Rows()->Item(FirstRow + 1), VK_END); // "Scale"
    EXPECT_EQ(Project().PlayPosition(), 2000);
    EXPECT_EQ(ColorAt(10, 90), Colors::Blue);
    // Four steps are left: adding the effect, two drags and the slider. The key press was undone
    // above.
    for (int step = 0; step < 4; ++step) Project().Undo();
    EXPECT_TRUE(Effects().empty());
    EXPECT_FALSE(Rows());
    EXPECT_TRUE(Find<ThumbnailChooser>(Panel()));
}

TEST_F(EffectsPage, AKeyMayBeReleasedInTheNextControl)
{
    Panel().AddEffectOfType(EffectId::Zoom);
    const HWND slider = Rows()->Item(FirstRow + 1); // "Scale"
    SlideTo(slider, VK_HOME);
    const EffectEntry before = Effects()[0];
    // The key goes down in the slider, but Tab moves the focus away before it is released, so the
    // slider gets no key-up for it. The change must still be completed, saved and undone as one
    // step.
    PostMessageW(slider, WM_KEYDOWN, VK_END, 1);
    PressKey(VK_TAB);
    EXPECT_NE(GetFocus(), slider);
    EXPECT_FALSE(Effects()[0] == before);
    EXPECT_EQ(Reopened().sequence.tracks[0].effectSet, FirstTrack().effectSet);
    Project().Undo();
    ASSERT_EQ(Effects().size(), 1u);
    EXPECT_TRUE(Effects()[0] == before);
}

TEST_F(EffectsPage, QuickTapsOnArrowKeysAreOneUndoStepForEachControl)
{
    // Keeps a slow computer from splitting the taps into several steps.
    Project().longestPauseBetweenTaps = INFINITE;
    Panel().AddEffectOfType(EffectId::Blur);
    PictureViewPanel& view = *Find<PictureViewPanel>(Panel());
    ASSERT_TRUE(WaitUntil([&] { return view.Frame() != nullptr; }));
    Drag(view, view.frameRect.TopLeft(), PercentPoint(view.frameRect, 60, 20));
    const HWND level = Rows()->Item(FirstRow), duration = Rows()->Item(FirstRow + 1);
    // Collects the state before each group of taps, starting with the one after the drag.
    std::vector<EffectEntry> steps{Effects()[0]};
    for (const auto& [control, key] :
         {std::pair(HWND(view), VK_LEFT), {level, VK_LEFT}, {duration, VK_RIGHT}}) {
        SetFocus(control);
        for (int i = 0; i < 12; ++i) PressKey(WORD(key));
        EXPECT_FALSE(Effects()[0] == steps.back());
        steps.push_back(Effects()[0]);
    }
    Click(Rows()->Item(1290)); // "Default"
    EXPECT_FALSE(Effects()[0] == steps.back());
    // Goes back through four states: after the taps on the duration, on the level and on the
    // picture, and after the drag. Twelve taps on one control are thus one step, and the "Default"
    // button is another.
    for (; !steps.empty(); steps.pop_back()) {
        Project().Undo();
        EXPECT_TRUE(Effects()[0] == steps.back()) << steps.size();
    }
}

TEST_F(EffectsPage, EveryEffectHasWorkingRows)
{
    for (int id = 0; id < effectCount; ++id) {
        if (!EffectLibrary::IsOffered(id)) continue;
        SCOPED_TRACE(id);
        // The track is emptied first, so the new entry has number 0, which is selected next.
        Project().Preview([&](ProjectContent& content) {
            content.sequence.tracks[0].effectSet = {};
            content.InsertEffectEntry(0, {.effectId = id, .params = DefaultEffectParams(id)});
        });
        Project().Select({ElementKind::EffectEntry, 0, 0});
        ASSERT_TRUE(Rows());
        EXPECT_EQ(LayoutFaults(*Rows()), "");
        int control = FirstRow;
        // The controls have consecutive ids in the order of the rows. After the loop, control is
        // the id behind the last row, which belongs to the slider for the duration.
        for (const EffectRow& row : EffectRows(id)) {
            CWnd* const editor = CWnd::FromHandle(Rows()->Item(control++));
            EXPECT_EQ(IsWindowEnabled(*editor), row.isRead) << row.caption;
            if (auto* slider = dynamic_cast<SkinSlider*>(editor); slider && row.isRead) {
                // The largest position of the slider has to arrive in the project as the maximum
                // that the row declares.
                slider->SetPosNotify(int(slider->Send(TBM_GETRANGEMAX)));
                EXPECT_EQ(row.Value(Effects()[0].params), row.maximum) << row.caption;
            }
        }
        dynamic_cast<SkinSlider&>(*CWnd::FromHandle(Rows()->Item(control))).SetPosNotify(20000);
        EXPECT_EQ(Effects()[0].durationMs, 20000);
    }
}

TEST_F(EffectsPage, ColoursArePickedFromTheClipAndReplacedInsideTheFrame)
{
    constexpr int replaceColor = 23;
    Panel().AddEffectOfType(replaceColor);
    PictureViewPanel& view = *Find<PictureViewPanel>(Panel());
    ASSERT_TRUE(WaitUntil([&] { return view.Frame() != nullptr; }));
    for (const auto& [row, x] : {std::pair(0, 25), {1, 75}}) { // picks red and then green
        WhenDialogOpens([x](CWnd& dialog) {
            Click(dialog, PercentPoint(dynamic_cast<PickColorDialog&>(dialog).PictureRect(), x, 25));
        });
        Rows()->Send(WM_COMMAND, FirstRow + row);
    }
    // The clip is red here. Red was picked as the colour to replace and green as the new one.
    EXPECT_EQ(ColorAt(10, 10), Colors::Green);
    // The rectangle now covers 25 to 100 percent. The point (10, 10) is outside and keeps its red,
    // while (40, 40), also red in the clip, is inside and turns green.
    Drag(view, view.frameRect.TopLeft(), PercentPoint(view.frameRect, 25, 25));
    EXPECT_EQ(ColorAt(10, 10), Colors::Red);
    EXPECT_EQ(ColorAt(40, 40), Colors::Green);
    EXPECT_EQ(Reopened().sequence.tracks[0].effectSet, FirstTrack().effectSet);
}

TEST_F(EffectsPage, ParticlesGetAPictureAndStayInTheirRectangle)
{
    Panel().AddEffectOfType(EffectId::PictureParticles);
    chosenFiles = {folder.path + "\\yellow.bmp"};
    Click(Rows()->Item(FirstRow + 3));
    for (const int row : {1, 2}) SlideTo(Rows()->Item(FirstRow + row), VK_END);
    PictureViewPanel& view = *Find<PictureViewPanel>(Panel());
    // The rectangle shrinks to the last 20 percent in both directions. At (95, 95), a yellow
    // particle covers the white quarter, and (70, 70) outside it stays white.
    Drag(view, view.frameRect.TopLeft(), PercentPoint(view.frameRect, 80, 80));
    EXPECT_EQ(ColorAt(95, 95), Colors::Yellow);
    EXPECT_EQ(ColorAt(70, 70), Colors::White);
    EXPECT_EQ(Reopened().sequence.tracks[0].effectSet, FirstTrack().effectSet);
}

TEST_F(EffectsPage, TheClockKeepsItsFontAndAlignment)
{
    Panel().AddEffectOfType(EffectId::Clock);
    const EffectEntry added = Effects()[0];
    // The font dialog of Windows only becomes visible when no messages are waiting.
    SetTimer(nullptr, 0, 50, [](HWND, UINT, UINT_PTR timer, DWORD) {
        const HWND dialog = GetActiveWindow(), underline = GetDlgItem(dialog, chx2);
        // The dialog isn't ready yet, and the timer tries again after 50 ms. It has to be set
        // before the command below, which returns after the dialog is closed.
        if (!IsWindowVisible(underline)) return;
        EXPECT_FALSE(IsWindowVisible(GetDlgItem(dialog, cmb4))) << "the colour has its own row";
        // Stopped before the click, or another call could switch the underline off again.
        KillTimer(nullptr, timer);
        Click(underline);
        // Posted, so that this callback can return before the dialog closes.
        PostMessageW(dialog, WM_COMMAND, IDOK, 0);
    });
    Rows()->Send(WM_COMMAND, FirstRow);
    // Picks the place in the lower right corner, which is saved as 8.
    WhenDialogOpens([](CWnd& popup) { Click(popup, popup.ClientRect().BottomRight() - CPoint(5, 5)); });
    Rows()->Send(WM_COMMAND, FirstRow + 2);

    const EffectParams saved = Reopened().sequence.tracks[0].effectSet.entries.at(0).params;
    EXPECT_TRUE(EffectRows(EffectId::Clock)[0].Face(saved).underline);
    EXPECT_EQ(EffectRows(EffectId::Clock)[2].Value(saved), 8);
    // The font and the alignment are one step each.
    for (int step = 0; step < 2; ++step) Project().Undo();
    EXPECT_EQ(Rows()->Entry(), added);
}

TEST_F(EffectsPage, ALockedTrackKeepsItsEffect)
{
    Panel().AddEffectOfType(EffectId::Zoom);
    const EffectEntry added = Effects()[0];
    PictureViewPanel& view = *Find<PictureViewPanel>(Panel());
    ASSERT_TRUE(WaitUntil([&] { return view.Frame() != nullptr; }));
    // The same drag is repeated on the unlocked track. This shows that it was the lock that
    // stopped the first one, and not a drag that missed.
    for (const bool locked : {true, false}) {
        Project().Change([&](ProjectContent& content) { content.sequence.tracks[0].locked = locked; });
        PumpMessages();
        Drag(view, view.frameRect.TopLeft(), PercentPoint(view.frameRect, 60, 20));
        EXPECT_EQ(Effects()[0] == added, locked);
        EXPECT_EQ(!IsWindowEnabled(*Rows()), locked);
    }
}

TEST_F(EffectsPage, ANewEffectIsOnTheVisiblePicture)
{
    Project().Change([](ProjectContent& content) {
        const int overlays = content.sequence.AddTrack(5, TrackType::Video);
        content.sequence.tracks[overlays].items = {content.sequence.tracks[0].items[0]};
        // The overlay ends at 3000 ms, so later the clips of track 0 are visible alone.
        content.sequence.tracks[overlays].items[0].lengthMs = 3000;
        content.sequence.tracks[overlays].items[0].pictureProps.placement = {10, 10, 80, 80};
    });
    constexpr int captions = 2;
    // Each case gives the current track, the time and the track that should get the effect. At
    // 2500, the captions are current, but the overlay is the visible picture. At 12000, the
    // overlay is current but shows nothing, so track 0 is chosen.
    for (const auto& [current, ms, track] : {std::tuple(5, 2000, 5), {captions, 2500, 5}, {5, 12000, 0}}) {
        Project().SelectTrack(current);
        Project().SetPlayPosition(ms);
        Panel().AddEffectOfType(EffectId::Blur);
        // If no effect is selected, -1 makes the comparison fail.
        EXPECT_EQ(Project().Selected(ElementKind::EffectEntry) >= 0 ? Project().Selection().track : -1,
                  track);
    }
}

TEST_F(EffectsPage, ADoubleClickAsksForNoPatternOnALockedTrack)
{
    WhenDialogOpens([](CWnd& dialog) { dialog.Send(WM_COMMAND, IDOK); });
    Panel().AddEffectOfType(EffectId::Texture);
    for (const bool locked : {false, true}) {
        Project().Change([&](ProjectContent& content) { content.sequence.tracks[0].locked = locked; });
        bool hasAsked = false;
        Project().NotifyViews(UWM_SHOW_TRACK_PAGE, WPARAM(TrackType::SpecialEffect));
        // Runs from the message loop, even from that of an open dialog. GetLastActivePopup()
        // returns the window itself if it has no popup, which means that nothing was asked.
        Window().Post([&] {
            const HWND dialog = GetLastActivePopup(Window());
            hasAsked = dialog != Window();
            if (hasAsked) SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
        });
        PumpMessages();
        EXPECT_EQ(hasAsked, !locked);
    }
}

TEST_F(EffectsPage, TheRowsFollowTheTimeline)
{
    Panel().AddEffectOfType(EffectId::Blur);
    const EffectEntry added = Effects()[0];
    // The end moves while the rows are open. The slider change below must keep the new duration of
    // 8000 and not write back the one that the rows showed at first.
    Project().Change([](ProjectContent& content) { content.SetEnd({ElementKind::EffectEntry, 0, 0}, 8000); });
    SlideTo(Rows()->Item(FirstRow), VK_END);
    EXPECT_EQ(Effects()[0].durationMs, 8000);
    EXPECT_EQ(Effects()[0].params.As<LevelSettings>().level, 32);
    Project().Select({});
    Project().Select({ElementKind::EffectEntry, 0, 0}); // on another day
    Click(Rows()->Item(1290));                          // "Default"
    EXPECT_EQ(Effects()[0].params, added.params);
    EXPECT_EQ(Effects()[0].durationMs, 8000) << "would show again what the blur hides";
    Click(Rows()->Item(1291)); // "Return"
    EXPECT_TRUE(Find<ThumbnailChooser>(Panel()));

    WhenDialogOpens([](CWnd& dialog) {
        EXPECT_EQ(LayoutFaults(dialog), "");
        // Selects the last pattern, whose number is the count minus one.
        PressKey(VK_END);
        TakePicture(dialog, "particle-select");
        Click(dialog.Item(IDOK));
    });
    Panel().AddEffectOfType(EffectId::Texture);
    EXPECT_EQ(Effects()[1].params.As<PatternSettings>().pattern, int(libraries.effects.patterns.size()) - 1);

    Panel().AddEffectOfType(EffectId::Zoom);
    Panel().AddEffectOfType(EffectId::Zoom);
    // The current track may show nothing at the play-head.
    const EffectEntry zoom = Effects().back();
    Project().Change([&](ProjectContent& content) {
        content.sequence.AddTrack(1, TrackType::Video);
        content.sequence.tracks[1].effectSet.entries = {zoom};
    });
    Project().SelectTrack(1);
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_EQ(Project().GetCurrentSequence().tracks[1].effectSet.entries.size(), 0u);
    // The blur, the texture and two zooms are still there, because the command began with the
    // current track.
    EXPECT_EQ(Effects().size(), 4u);
    Project().SelectTrack(0);
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_EQ(Effects().size(), 2u);
    PageCommand(ID_DELETE_EFFECT);
    EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n"));
    Project().Select({ElementKind::EffectEntry, 0, 0});
    PageCommand(ID_DELETE_EFFECT);
    EXPECT_EQ(Reopened().sequence.tracks[0].effectSet.entries.at(0).effectId, EffectId::Texture);
}

// It has the number of the effect that was selected before.
TEST_F(EffectsPage, ShowsTheSettingsOfAnEffectThatIsAddedBeforeTheSelectedOne)
{
    // The second effect starts earlier and so takes number 0, which the first one had. Comparing
    // numbers alone would miss that another effect is selected.
    for (const int64_t ms : {6000, 3000}) {
        Project().SetPlayPosition(ms);
        Panel().AddEffectOfType(EffectId::Blur);
        EXPECT_FALSE(Find<ThumbnailChooser>(Panel())) << ms;
        Click(Rows()->Item(1291)); // "Return"
    }
}

TEST_F(EffectsPage, AClickOnTheThumbKeepsALongDuration)
{
    Panel().AddEffectOfType(EffectId::Blur);
    // The click on the thumb doesn't move it, so the dialog must not replace this duration by the
    // position of the slider.
    Project().Change(
        [](ProjectContent& content) { content.sequence.tracks[0].effectSet.entries[0].durationMs = 60'040; });
    WhenDialogOpens([](CWnd& dialog) {
        ClickThumb(dialog.Item(IDC_EFFECT_DURATION_SLIDER));
        Click(dialog.Item(IDOK));
    });
    PageCommand(ID_PROPERTIES);
    EXPECT_EQ(Effects()[0].durationMs, 60'040);
}

TEST_F(EffectsPage, TheZoomCommandsDontDependOnTheCurrentTrack)
{
    constexpr int overlay = 5, captions = 2;
    Panel().AddEffectOfType(EffectId::Zoom);
    Project().Change([](ProjectContent& content) {
        // Refers to the vector and not to one track, so it stays valid when AddTrack() makes the
        // vector grow.
        std::vector<Track>& tracks = content.sequence.tracks;
        content.sequence.AddTrack(overlay, TrackType::Video);
        tracks[overlay].effectSet = tracks[0].effectSet;
        tracks[overlay].locked = true;
        content.captions = {{.durationMs = 2000}};
    });
    const auto zooms = [this](int track) {
        return Project().GetCurrentSequence().tracks[track].effectSet.entries.size();
    };
    Project().SelectTrack(captions);
    Project().Select({ElementKind::Caption, 0});
    const Element selected = Project().Selection();
    ASSERT_EQ(selected.kind, ElementKind::Caption);
    WhenDialogOpens([](CWnd& dialog) { Click(dialog.Item(IDCANCEL)); });
    PageCommand(ID_ADD_EFFECT);
    // After Cancel, the caption is still selected and its track is current, although the dialog
    // was for an effect on another track.
    EXPECT_TRUE(Project().Selection() == selected && Project().CurrentTrackIndex() == captions);

    // One zoom could be removed, so the locked one stays without a message.
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_EQ(TakeMessages(), "");
    EXPECT_TRUE(zooms(0) == 0 && zooms(overlay) == 1);
    // Now the last zoom is on the locked track, and the command has to say why it removes nothing.
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_THAT(TakeMessages(), testing::HasSubstr("locked"));
    Project().Change([](ProjectContent& content) { content.sequence.tracks[overlay].locked = false; });
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_EQ(zooms(overlay), 0u);
    PageCommand(ID_REMOVE_ALL_ZOOM);
    EXPECT_EQ(TakeMessages(), "The film has no zoom.");
}

TEST_F(EffectsPage, TheSelectedEffectStaysSelectedWithoutTheZooms)
{
    Project().Change([](ProjectContent& content) {
        for (const int id : {EffectId::Zoom, EffectId::Blur, EffectId::Clock})
            content.InsertEffectEntry(0, {.effectId = id, .params = DefaultEffectParams(id)});
    });
    // Number 1 on track 0 is the blur. It becomes number 0 when the zoom before it goes, and the
    // selection has to follow, or the next command would delete the clock.
    Project().Select({ElementKind::EffectEntry, 1, 0});
    PageCommand(ID_REMOVE_ALL_ZOOM);
    PageCommand(ID_DELETE_EFFECT);
    ASSERT_EQ(Effects().size(), 1u);
    EXPECT_EQ(Effects()[0].effectId, EffectId::Clock);
}

TEST_F(EffectsPage, TheDialogPreviewsChangesAndCancelRevertsThem)
{
    const ProjectContent before = Project().Content();
    // Cancel comes first, so that OK also starts from the unchanged project.
    for (const int button : {IDCANCEL, IDOK}) {
        WhenDialogOpens([&](CWnd& dialog) {
            EXPECT_EQ(LayoutFaults(dialog), "");
            TypeInto(dialog, IDC_EFFECT_NAME, " Closer ");
            TypeInto(dialog, IDC_EFFECT_DURATION, "2.5");
            TypeInto(dialog, IDC_EFFECT_WIDTH, "0");
            // The width of 0 is refused and the dialog stays open, so the typing can go on below.
            Click(dialog.Item(IDOK));
            EXPECT_EQ(TakeMessages(), "Please enter a number from 1 to 10000.");
            TypeInto(dialog, IDC_EFFECT_WIDTH, "40");
            TypeInto(dialog, IDC_EFFECT_Y, "55");
            // The zoom shows 0 to 40 percent across and 55 to 95 down, which lies in the blue
            // quarter. Blue at the upper right thus proves that the preview changes before OK is
            // clicked.
            EXPECT_EQ(ColorAt(90, 10), Colors::Blue);
            EXPECT_LT(HiddenPartOfPreview(dialog), 0.2);
            TakePicture(dialog, "effect-properties");
            Click(dialog.Item(button));
        });
        PageCommand(ID_ADD_EFFECT);
        EXPECT_EQ(Project().Content() == before, button == IDCANCEL);
    }
    const EffectEntry saved = Reopened().sequence.tracks[0].effectSet.entries.at(0);
    // The blanks around the typed name are dropped.
    EXPECT_EQ(saved.label, "Closer");
    EXPECT_EQ(saved.effectName, libraries.effects.TypeKeyOf(EffectId::Zoom));
    EXPECT_EQ(saved.durationMs, 2500);
    EXPECT_EQ(saved.rect, (PixelRect{0, 55, 40, 95}));
    EXPECT_EQ(saved.params.As<ZoomSettings>().rate, 40);

    WhenDialogOpens([](CWnd& dialog) { Click(dialog.Item(IDOK)); });
    PageCommand(ID_PROPERTIES);
    // All changes in the first dialog were one step, so this single undo takes the whole effect
    // away.
    Project().Undo(); // OK without a change adds no step
    EXPECT_EQ(Project().Content(), before);
}

} // namespace
