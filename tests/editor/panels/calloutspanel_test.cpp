/*
 * Tests the page of callouts through its commands, its list and its dialogs. Each test adds
 * callouts at the play position, changes them by commands or directly in the project, and then
 * compares the list's rows, the project's content or the colours of the drawn film. Dialogs are
 * modal, so the function that operates one is registered before the command that opens it. Many
 * tests also check that Cancel or Undo restores the earlier content.
 */
#include "editor/dialogs/callouts/resource.h"
#include "editor/panels/callouts/resource.h"
#include "skin/lists/pageditemgrid.h"
#include "tests/editor/panels/listeditor.h"

namespace {

struct CalloutsPage : ListEditor
{
    CalloutsPage() : ListEditor(PageNumber::Callouts) {}

    void AddAt(int64_t ms)
    {
        Project().SetPlayPosition(ms);
        PageCommand(ID_ADD_CALLOUT);
    }

    // Sends a command that opens Windows' dialog for colours, and accepts its colour.
    void AcceptColor(int command)
    {
        // The function posts itself until the colour dialog is open. It can refer to the local
        // variable accept because PageCommand returns only after the dialog has closed.
        const std::function<void()> accept = [&] {
            const HWND dialog = GetLastActivePopup(Window());
            dialog == Window() ? Window().Post(accept) : void(PostMessageW(dialog, WM_COMMAND, IDOK, 0));
        };
        Window().Post(accept);
        PageCommand(command);
    }

    // A reference, so it shows the current callouts after each change; tests that need the earlier
    // state copy it.
    const std::vector<CalloutItem>& callouts = Project().Content().callouts;
};

TEST_F(CalloutsPage, ListTimelineAndPlayHeadAgree)
{
    // The rows are sorted by start, so the callout added last comes first. Both callouts at 3000
    // get different numbers, but the one at 1000 is number 1 again: a name doesn't identify a
    // callout.
    for (const int ms : {3000, 3000, 1000}) AddAt(ms);
    EXPECT_EQ(Row(0), "Rounded rectangle1|1.000|5.000||");
    EXPECT_EQ(Row(1), "Rounded rectangle1|3.000|5.000||");
    EXPECT_EQ(Row(2), "Rounded rectangle2|3.000|5.000||");
    EXPECT_EQ(List().Selected(), 0);

    Click(List(), RowPoint(2));
    EXPECT_EQ(Project().Selected(ElementKind::Callout), 2);
    EXPECT_EQ(Project().PlayPosition(), 3000);
    PressKey(VK_HOME);
    EXPECT_EQ(Project().Selected(ElementKind::Callout), 0);
    EXPECT_EQ(Project().PlayPosition(), 1000);

    Project().Select({ElementKind::Callout, 1});
    // The end is a time in the project, not a duration: 4250 - 3000 gives the 1.250 in the row.
    Project().Change([](ProjectContent& content) { content.SetEnd({ElementKind::Callout, 1}, 4250); });
    EXPECT_EQ(List().Selected(), 1);
    EXPECT_EQ(Row(1), "Rounded rectangle1|3.000|1.250||");
    PressKey(VK_DELETE);
    EXPECT_EQ(Row(1), "Rounded rectangle2|3.000|5.000||");
    Project().Undo();
    EXPECT_EQ(List().Count(), 3);

    Project().Select({});
    PageCommand(ID_DELETE_CALLOUT);
    EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n"));
    // There is no answer in the queue, so the question gets "No" and all callouts stay. The second
    // attempt is answered with "Yes".
    PageCommand(ID_DELETE_ALL_CALLOUTS);
    EXPECT_EQ(callouts.size(), 3u);
    answers = {IDYES};
    PageCommand(ID_DELETE_ALL_CALLOUTS);
    EXPECT_TRUE(Reopened().callouts.empty());
}

TEST_F(CalloutsPage, NothingIsAddedToALockedTrackOrWithoutShapes)
{
    AddAt(0);
    // Both edits are one change, so the single Undo below unlocks the track and removes the added
    // one.
    Project().Change([&](ProjectContent& content) {
        content.sequence.tracks[Project().CurrentTrackIndex()].locked = true;
        // Another track shows the same callouts.
        content.sequence.AddTrack(content.sequence.TrackCount(), TrackType::Callout);
    });
    // Copied after the track was locked, so the comparison shows that none of the refused commands
    // changed anything.
    const ProjectContent before = Project().Content();
    for (const int command : {ID_ADD_CALLOUT, ID_NO_BORDER, ID_DELETE_CALLOUT, ID_DELETE_ALL_CALLOUTS}) {
        PageCommand(command);
        EXPECT_TRUE(TakeMessages().starts_with("This track is locked."));
    }
    EXPECT_TRUE(Project().Content() == before);
    Project().Undo();
    libraries.calloutShapes.clear();
    AddAt(0);
    EXPECT_NE(TakeMessages(), "");
    EXPECT_EQ(callouts.size(), 1u);
}

TEST_F(CalloutsPage, PropertiesArePreviewedAndCancelRevertsThem)
{
    AddAt(1000);
    Project().Change([](ProjectContent& content) {
        content.callouts[0].durationMs = 61'250; // longer than the project, and not a step of the slider
        content.callouts[0].clickAction = ClickAction::OpenLink;
    });
    const CalloutItem before = callouts[0];
    // A click on the slider's thumb without moving it must not round the duration to a step or
    // limit it to the slider's range.
    InDialog(ID_CALLOUT_PROPERTIES, IDOK, [](CWnd& dialog) { ClickThumb(dialog.Item(IDC_CALLOUT_SHOW)); });
    EXPECT_TRUE(callouts[0] == before);

    const auto user = [&](CWnd& dialog) {
        TypeText("Щёлкните 这里");
        SlideTo(dialog.Item(IDC_CALLOUT_SHOW), VK_HOME);
        // The list already shows the text and the shortest duration while the dialog is still
        // open.
        EXPECT_EQ(Row(0), "Rounded rectangle1|1.000|1.000|Щёлкните 这里|");
        // Always disabled, because fades are not drawn.
        EXPECT_FALSE(IsWindowEnabled(dialog.Item(IDC_CALLOUT_FADE)));
        // A name of spaces only is refused and the dialog stays open, so the next line can enter
        // another. The spaces around that one are removed, as the row after OK shows.
        dialog.SetItemText(IDC_CALLOUT_NAME, "  ");
        dialog.Send(WM_COMMAND, IDOK);
        EXPECT_EQ(TakeMessages(), "Please enter a name.");
        dialog.SetItemText(IDC_CALLOUT_NAME, " Étape ");
        PressEscOnce(dialog);
    };
    InDialog(ID_CALLOUT_PROPERTIES, IDCANCEL, user);
    TakeMessages();
    EXPECT_TRUE(callouts[0] == before);
    InDialog(ID_CALLOUT_PROPERTIES, IDOK, user, "callout-properties");
    EXPECT_EQ(Row(0), "Étape|1.000|1.000|Щёлкните 这里|");
    EXPECT_TRUE(Reopened().callouts == callouts);
    // All changes made in the dialog are one step for Undo.
    Project().Undo();
    EXPECT_TRUE(callouts[0] == before);
}

TEST_F(CalloutsPage, ADraggedDurationOnlyLengthensTheProjectAfterTheLastClip)
{
    const struct
    {
        int64_t startMs;
        const char* row;
        int64_t projectMs;
    } cases[]{{1400, "Rounded rectangle1|1.400|18.600||", 20'000},
              {19'680, "Rounded rectangle1|19.680|0.320||", 20'000},
              {20'000, "Rounded rectangle1|20.000|25.000||", 45'000}};
    // The clips end at 20 s. From 1400, the slider's end gives 20 - 1.4 = 18.6 s, and from 19680
    // only 0.32 s, less than the 5 s of a new callout. A callout that starts at 20 s has no such
    // limit: its 25 s lengthen the project to 45 s. The cases share one project, so the earlier
    // callouts remain.
    for (const auto& [startMs, row, projectMs] : cases) {
        AddAt(startMs);
        InDialog(ID_CALLOUT_PROPERTIES, IDOK,
                 [](CWnd& dialog) { SlideTo(dialog.Item(IDC_CALLOUT_SHOW), VK_END); });
        EXPECT_EQ(Row(List().Selected()), row);
        EXPECT_EQ(Project().GetDuration(), projectMs);
    }
}

TEST_F(CalloutsPage, ANewCalloutIsVisibleOnTheBlackAfterTheLastClip)
{
    // The line and text colour of a new callout depends on the picture below it: black on yellow,
    // white on black. The first callout ends at 17 s and doesn't disturb the second.
    for (const auto& [ms, color] : {std::pair{12'000, 0u}, {20'000, 0xFFFFFFu}}) { // yellow and black
        AddAt(ms);
        Project().Change([](ProjectContent& content) {
            content.callouts.back().rect = {25, 25, 50, 50};
            content.callouts.back().style.borderWidth = 16;
        });
        EXPECT_EQ(ColorAt(50, 25), color);
        EXPECT_EQ(callouts.back().textColor, color);
    }
}

TEST_F(CalloutsPage, ItsStyleAppearsInTheFilm)
{
    AddAt(12'000); // the clip is yellow there
    Project().Change([](ProjectContent& content) { content.callouts[0].rect = {0, 0, 100, 100}; });
    // The play head leaves the callout, yet the colours expected below are still those of the film
    // at 12 s.
    Project().SetPlayPosition(0);
    PageCommand(ID_NO_BORDER);
    EXPECT_EQ(ColorAt(50, 2), 0xFFFF00u);
    // The commands for the widths have consecutive numbers, so this one stands for 16 pixels.
    PageCommand(ID_BORDER_1PX + 15);
    EXPECT_EQ(ColorAt(50, 1), 0u);

    // The gradient is already drawn while its dialog is open, and Cancel brings back the yellow of
    // the clip.
    InDialog(ID_GRADIENT_FILLING, IDCANCEL,
             [&](CWnd&) { EXPECT_GT(Red(ColorAt(10, 50)), 3 * Green(ColorAt(10, 50))); });
    EXPECT_EQ(ColorAt(10, 50), 0xFFFF00u);
    InDialog(
        ID_GRADIENT_FILLING, IDOK, [](CWnd& dialog) { SlideTo(dialog.Item(IDC_GRADIENT_TYPE), VK_DOWN); },
        "callout-gradient");
    EXPECT_GT(Green(ColorAt(20, 88)), 3 * Red(ColorAt(20, 88)));
    InDialog(
        ID_CALLOUT_TRANSPARENCY, IDOK, [](CWnd& dialog) { SlideTo(dialog.Item(IDC_TRANSPARENCY), VK_END); },
        "callout-transparency");
    // Fully transparent, the callout lets the clip show through. Undo then makes it visible again
    // for the pictures.
    EXPECT_EQ(ColorAt(20, 88), 0xFFFF00u);
    Project().Undo();

    // The project's own file exists but is not a picture.
    chosenFiles = {Project().Files().Path()};
    PageCommand(ID_IMAGE_FILLING);
    EXPECT_TRUE(TakeMessages().starts_with("This file cannot be read as a picture"));
    chosenFiles = {FirstTrack().items[0].sourcePath};
    PageCommand(ID_IMAGE_FILLING);
    // This point lies in the upper left quarter. It is red at first, blue after the vertical flip
    // and white after the horizontal one, so each flip is added to the previous one.
    EXPECT_EQ(ColorAt(25, 25), 0xFF0000u);
    PageCommand(ID_FLIP_VERTICAL);
    EXPECT_EQ(ColorAt(25, 25), 0x0000FFu);
    PageCommand(ID_FLIP_HORIZONTAL);
    EXPECT_EQ(ColorAt(25, 25), 0xFFFFFFu);
    EXPECT_TRUE(Reopened().callouts == callouts);

    // Each filling replaces the picture, which would cover it.
    for (const int filling : {ID_GRADIENT_FILLING, ID_COLOR_FILLING, ID_NO_FILLING}) {
        if (filling == ID_GRADIENT_FILLING) InDialog(filling, IDOK, [](CWnd&) {});
        if (filling == ID_COLOR_FILLING) AcceptColor(filling);
        if (filling == ID_NO_FILLING) PageCommand(filling);
        EXPECT_EQ(callouts[0].imagePath, "") << filling;
        // Brings the picture back, so that the next filling has one to replace.
        Project().Undo();
    }
    PageCommand(ID_NO_BORDER);
    EXPECT_TRUE(callouts[0].style.noBorder);
    AcceptColor(ID_BORDER_COLOR);
    EXPECT_FALSE(callouts[0].style.noBorder) << "a chosen colour must be visible";
}

TEST_F(CalloutsPage, TheTextShapeAsksForItsTextAndIsUsedForNewCallouts)
{
    AddAt(0);
    Project().Change([](ProjectContent& content) { content.callouts[0].text = "Kept"; });
    // The dialog starts with the callout's old text, and typing replaces it completely. The
    // properties open after OK; cancelling them keeps the new text.
    const auto inTextDialog = [&](CWnd& dialog) {
        EXPECT_EQ(dialog.ItemText(IDC_CALLOUT_TEXT), "Kept");
        TakePicture(dialog, "callout-text");
        EXPECT_EQ(LayoutFaults(dialog), "");
        TypeText("New");
        dialog.Send(WM_COMMAND, IDOK);
        WhenDialogOpens([](CWnd& properties) { properties.Send(WM_COMMAND, IDCANCEL); });
    };
    WhenDialogOpens([&](CWnd& dialog) {
        // The selection starts at the first shape, so the index of the shape is the number of key
        // presses to reach it.
        for (int i = 0; i < IndexOfKey(libraries.calloutShapes, textCalloutKey); ++i) PressKey(VK_RIGHT);
        TakePicture(dialog, "callout-shapes");
        PressKey(VK_RETURN);
        WhenDialogOpens(inTextDialog);
    });
    PageCommand(ID_SELECT_SHAPE);
    // Without a text, the next one would be invisible.
    InDialog(ID_ADD_CALLOUT, IDOK, [&](CWnd&) {
        TypeText("Next");
        WhenDialogOpens([](CWnd& properties) { properties.Send(WM_COMMAND, IDCANCEL); });
    });
    EXPECT_EQ(Row(0), "Text1|0.000|5.000|New|");
    EXPECT_EQ(Row(1), "Text2|0.000|5.000|Next|");
    EXPECT_EQ(callouts[0].shapeKey, textCalloutKey);
    EXPECT_EQ(callouts[1].rect, (FloatRect{10, 20, 10, 10})) << "the texts must not lie on each other";

    const auto cancel = [](CWnd& dialog) { dialog.Send(WM_COMMAND, IDCANCEL); };
    // Cancels the text dialog and then the properties that follow it. Nothing of the new callout
    // may remain, neither in the project nor in the history.
    const auto addAndCancel = [&] {
        WhenDialogOpens([&](CWnd& dialog) {
            cancel(dialog);
            WhenDialogOpens(cancel);
        });
        PageCommand(ID_ADD_CALLOUT);
    };
    addAndCancel();
    EXPECT_EQ(callouts.size(), 2u) << "an empty callout has stayed";
    // The cancelled callout can't be brought back by Redo, and the Undo below removes "Next", the
    // last real addition.
    EXPECT_FALSE(Project().CanRedo());
    Project().Undo();
    EXPECT_EQ(callouts.size(), 1u) << "the empty callout without its text";
    addAndCancel();
    EXPECT_EQ(callouts.size(), 1u);
    // Redo still restores "Next", so adding and cancelling a callout has not cleared the steps
    // that were undone before.
    Project().Redo();
    EXPECT_EQ(Row(1), "Text2|0.000|5.000|Next|") << "nothing has changed since Undo";
}

TEST_F(CalloutsPage, EachPictureCalloutAsksForItsPicture)
{
    const CString picture = FirstTrack().items[0].sourcePath;
    const auto close = [](CWnd& properties) { properties.Send(WM_COMMAND, IDCANCEL); };
    AddAt(0);
    WhenDialogOpens([&](CWnd&) {
        for (int i = 0; i < IndexOfKey(libraries.calloutShapes, pictureCalloutKey); ++i) PressKey(VK_RIGHT);
        PressKey(VK_RETURN);
        WhenDialogOpens(close);
    });
    // The result of the file dialog is used up by one question, so it must be set again for the
    // second callout. That one asks too, because the chosen shape also applies to new callouts.
    chosenFiles = {picture};
    PageCommand(ID_SELECT_SHAPE);
    chosenFiles = {picture};
    WhenDialogOpens(close);
    AddAt(7000);
    EXPECT_EQ(callouts[1].imagePath, picture);
}

TEST_F(CalloutsPage, CancelAfterChoosingTheTextShapeKeepsTheOldShape)
{
    AddAt(0);
    const CalloutItem before = callouts[0];
    const auto cancel = [](CWnd& dialog) { dialog.Send(WM_COMMAND, IDCANCEL); };
    WhenDialogOpens([&](CWnd&) {
        for (int i = 0; i < IndexOfKey(libraries.calloutShapes, textCalloutKey); ++i) PressKey(VK_RIGHT);
        PressKey(VK_RETURN);
        WhenDialogOpens([&](CWnd& dialog) {
            // While the text is being asked for, the callout already has the new shape. Cancelling
            // both dialogs must therefore restore the old one, not just skip a change.
            EXPECT_EQ(callouts[0].shapeKey, textCalloutKey);
            cancel(dialog);
            WhenDialogOpens(cancel);
        });
    });
    PageCommand(ID_SELECT_SHAPE);
    EXPECT_TRUE(callouts[0] == before);
}

} // namespace
