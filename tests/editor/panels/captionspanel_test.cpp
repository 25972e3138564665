/*
 * Drives the captions page through commands, keys, clicks and dialogs, then compares the project's
 * captions, list rows, messages and files with what is expected. A typical test adds or imports
 * captions, selects rows and runs a command on them. File names and dialog answers must be set
 * before the command that asks for them, and TakeMessages also serves to clear the messages of
 * earlier steps. A start of -1 means that a caption has no start time. The tests' project ends at
 * 20 seconds, which decides how long captions near the end may last.
 */
#include "common/files/textfile.h"
#include "common/text/installedface.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/dialogs/captions/texteffectpropertiesdialog.h"
#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/panels/captions/resource.h"
#include "spare/editor/panels/captiontextedit.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/editor/panels/listeditor.h"
#include "tests/support/longnamedfont.h"
#include "tests/support/media.h"

namespace {

struct CaptionsPage : ListEditor
{
    CaptionsPage() : ListEditor(PageNumber::Captions) {}

    CString Path(const CString& name) { return folder.path + "\\" + name; }
    void WithFile(int command, const CString& name)
    {
        chosenFiles = {Path(name)};
        PageCommand(command);
    }
    // ASSERT_TRUE leaves only this function, so after a failed write the import command is not
    // run, but the calling test goes on.
    void Import(const CString& name, const CString& bytes)
    {
        ASSERT_TRUE(ReplaceWholeFile(Path(name), bytes));
        WithFile(ID_IMPORT_CAPTIONS, name);
    }
    // The filter of the file dialog determines the extension.
    void Export(const CString& name, size_t filter)
    {
        // The lambda refers to the parameters of this call, so the former function must be back in
        // place before Export returns. The filter counts from 0: the tests use 0 for .txt, 1 for
        // .cap and 2 for .srt.
        const auto former = std::exchange(AskForFiles, [&](auto&) {
            return FileAnswer{{Path(name)}, filter};
        });
        PageCommand(ID_EXPORT_CAPTIONS);
        AskForFiles = former;
    }
    int Convert(const CString& from, const CString& to)
    {
        return RunFFmpeg("-i \"" + Path(from) + "\" \"" + Path(to) + "\"");
    }

    // Refers to the project's own vector, so it shows each Change, Undo and dialog preview at
    // once. A test that needs the earlier state must copy it. The base class is constructed first,
    // so Project() can be used here.
    const std::vector<CaptionItem>& captions = Project().Content().captions;
};

TEST_F(CaptionsPage, TheTextBoxChangesTheSelectedCaption)
{
    for (int i = 0; i < 2; ++i) PageCommand(ID_ADD_CAPTION);
    Click(List(), RowPoint(0));
    CaptionTextEdit box(Project());
    box.Create({.className = L"EDIT", .rect = {10, 10, 200, 40}, .parent = Window()});
    box.SetText("Größe");
    SetFocus(box);
    // The caret stands before the text, so the space becomes its first character. The caption
    // keeps its old text until Return is pressed.
    PressKey(VK_SPACE);
    EXPECT_EQ(captions[0].style.text, "Pendrolix Vestrel Pro");
    PressKey(VK_RETURN);
    EXPECT_EQ(captions[0].style.text, " Größe");
    EXPECT_EQ(captions[1].style.text, "Pendrolix Vestrel Pro");
}

TEST_F(CaptionsPage, AddsCaptionsWithTheStyleOfTheLastOne)
{
    Project().SetPlayPosition(13'000);
    PageCommand(ID_ADD_CAPTION);
    // A row reads start|duration|text|, with times as hours:minutes:seconds and hundredths. The
    // new caption begins at the play position and gets the default of 4 seconds.
    EXPECT_EQ(Row(0), "0:0:13.00|0:0:4.00|Pendrolix Vestrel Pro|");
    EXPECT_EQ(ColorAt(88, 85), 0u);
    Project().Change([](ProjectContent& content) {
        content.captions[0].durationMs = 2500;
        content.captions[0].style.text = "First";
        content.captions[0].style.backColor = RGB(0, 0, 255);
    });
    for (int i = 0; i < 3; ++i) PageCommand(ID_ADD_CAPTION_IN_ORDER);
    EXPECT_EQ(TakeMessages(), "The end has been reached.");
    EXPECT_EQ(List().Count(), 3);
    EXPECT_EQ(Row(2), "0:0:20.00|0:0:2.50|Pendrolix Vestrel Pro|");
    Click(List(), RowPoint(1));
    // 17'000 is 13'000 + 4000, the end of the first caption before its duration was changed to
    // 2500. A click on a caption with a start time moves the play position there.
    EXPECT_EQ(Project().PlayPosition(), 17'000);
    // RGB puts blue into the highest of its three bytes, whereas ColorAt gives it in the lowest.
    EXPECT_EQ(ColorAt(88, 85), 0x0000FFu);

    Project().Change([&](ProjectContent& content) {
        std::erase_if(content.sequence.tracks,
                      [](Track& track) { return track.trackType == TrackType::Text; });
    });
    PageCommand(ID_ADD_CAPTION);
    EXPECT_TRUE(TakeMessages().starts_with("The timeline has no caption track"));
}

// A new caption takes over an earlier duration, but not one that was cut by the project's end.
// 19'520 leaves only 20'000 - 19'520 = 480 ms, yet the next caption, at 5000, gets 2500 again.
TEST_F(CaptionsPage, OnlyTheShortenedCaptionItselfIsShort)
{
    struct
    {
        int64_t ms;
        const char* row;
    } const steps[]{{2000, "0:0:2.00|0:0:2.50|Pendrolix Vestrel Pro|"},    // set by the user
                    {19'520, "0:0:19.52|0:0:0.48|Pendrolix Vestrel Pro|"}, // shortened by the project's end
                    {5000, "0:0:5.00|0:0:2.50|Pendrolix Vestrel Pro|"},
                    {18'520, "0:0:18.52|0:0:1.48|Pendrolix Vestrel Pro|"}};
    for (const auto& [ms, row] : steps) {
        Project().SetPlayPosition(ms);
        PageCommand(ID_ADD_CAPTION);
        if (captions.size() == 1)
            Project().Change([](ProjectContent& content) { content.captions[0].durationMs = 2500; });
        EXPECT_EQ(Row(List().Selected()), row);
    }
    // The project continues now, but the short captions still end with the former last clip.
    Project().Change([](ProjectContent& content) {
        std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
        clips.push_back(clips.back());
        clips.back().startMs = 20'000;
        // Leaves just the captions of 480 and 1480 ms, which end at 20'000. Neither may serve as
        // the model, so the new one, now in row 2, gets the default of 4 seconds.
        std::erase_if(content.captions, [](auto& caption) { return caption.durationMs == 2500; });
    });
    Project().SetPlayPosition(22'000);
    PageCommand(ID_ADD_CAPTION);
    EXPECT_EQ(Row(2), "0:0:22.00|0:0:4.00|Pendrolix Vestrel Pro|");
}

TEST_F(CaptionsPage, TheSelectedCaptionsGetTheSameLookInOneStep)
{
    Import("Lines.srt", "1\n00:00:01,000 --> 00:00:03,000\na\n\n2\n00:00:04,000 --> 00:00:06,000\nb\n\n"
                        "3\n00:00:07,000 --> 00:00:09,000\nc\n");
    Project().Change([](ProjectContent& content) { content.captions[1].style.textColor = 255; });
    const std::vector<CaptionItem> before = captions;
    Click(List(), RowPoint(0));
    PressKey(VK_DOWN, VK_SHIFT);
    const auto user = [&](CWnd& dialog) {
        TypeText("A");
        const HWND transparency = GetDlgItem(*Find<PropertyListPage>(dialog), FirstRow + 5);
        SlideTo(transparency, VK_END);
        // The preview changes the project while the dialog is still open, and it includes the
        // second selected caption.
        EXPECT_EQ(captions[1].style.transparency, 100);
    };
    // Because the text was changed, Cancel asks before it discards everything, and IDYES confirms
    // that.
    answers = {IDYES};
    InDialog(ID_CAPTION_DISPLAY, IDCANCEL, user);
    EXPECT_TRUE(captions == before);
    InDialog(ID_CAPTION_DISPLAY, IDOK, user);
    std::vector<CaptionItem> expected = before;
    expected[0].style.text = "A";
    // Both rows get the changed transparency, but only the first gets the typed text. A single
    // Undo takes back all of it.
    for (const int row : {0, 1}) expected[row].style.transparency = 100;
    EXPECT_TRUE(captions == expected) << "the text and colour of the second one must not change";
    Project().Undo();
    EXPECT_TRUE(captions == before);
}

TEST_F(CaptionsPage, TheSelectedCaptionsGetEveryValueOfTheLook)
{
    Import("Lines.srt", "1\n00:00:01,000 --> 00:00:03,000\na\n\n2\n00:00:04,000 --> 00:00:06,000\nb\n");
    CaptionStyle expected = SampleContent().captions[1].style;
    Click(List(), RowPoint(0));
    PressKey(VK_DOWN, VK_SHIFT);
    InDialog(ID_CAPTION_DISPLAY, IDOK, [&](CWnd& dialog) {
        // Writes the style straight into the dialog's record, past its controls. The slider then
        // changes the transparency as a user would, which is why 100 is expected below, while text
        // and rectangle stay those of the second caption.
        dynamic_cast<TextEffectPropertiesDialog&>(dialog).record.style = expected;
        SlideTo(GetDlgItem(*Find<PropertyListPage>(dialog), FirstRow + 5), VK_END);
    });
    expected.text = "b";
    expected.displayRect = captions[1].style.displayRect;
    expected.transparency = 100;
    EXPECT_TRUE(captions[1].style == expected)
        << "TakeChanges in captionspanel.cpp must consider a new value";
}

TEST_F(CaptionsPage, TextStyleAndMotionArePreviewedAndCancelRevertsThem)
{
    Project().SetPlayPosition(12'000);
    PageCommand(ID_ADD_CAPTION);
    const CaptionItem before = captions[0];
    const auto user = [&](CWnd& dialog) {
        TypeText("مرحبا\r世界");
        PressEscOnce(dialog);
        SlideTo(GetDlgItem(*Find<PropertyListPage>(dialog), FirstRow + 5), VK_END);
        EXPECT_EQ(ColorAt(88, 85), 0xFFFF00u);
        TakePicture(dialog, "caption-font");
        // Each grid has its own tab, so one step of the tab control comes before it. A step to the
        // right in the grid then picks entry 1, whose key is expected in the saved style.
        for (const int grid : {IDC_CAPTION_STYLES, IDC_CAPTION_MOTIONS}) {
            SlideTo(dialog.Item(IDC_CAPTION_TABS), VK_RIGHT);
            ASSERT_TRUE(IsWindowVisible(dialog.Item(grid)));
            SlideTo(dialog.Item(grid), VK_RIGHT);
        }
    };
    InDialog(ID_EDIT_CAPTION, IDCANCEL, user);
    EXPECT_TRUE(captions[0] == before);
    InDialog(ID_EDIT_CAPTION, IDCANCEL, [](CWnd& dialog) {
        SlideTo(GetDlgItem(*Find<PropertyListPage>(dialog), FirstRow + 5), VK_END);
    });
    EXPECT_TRUE(answers.empty()) << "only a changed text is worth a question";
    EXPECT_TRUE(captions[0] == before);
    InDialog(ID_EDIT_CAPTION, IDOK, user, "caption-motion");
    const CaptionStyle style = Reopened().captions.at(0).style;
    EXPECT_EQ(style.text, "مرحبا\r\n世界");
    EXPECT_EQ(style.styleName, libraries.captionStyles.entries.at(1).key);
    EXPECT_EQ(style.motionName, libraries.captionMotions.entries.at(1).key);
    EXPECT_EQ(Project().PlayPosition(), 12'000);
    Project().Undo();
    EXPECT_TRUE(captions[0] == before);
}

TEST_F(CaptionsPage, DeleteRemovesAllSelectedCaptions)
{
    Import("Lines.txt", "a\nb\nc\nd");
    Click(List(), RowPoint(1));
    // Rows 1 and 2, b and c, are selected now, so d moves up to index 1 and becomes the selected
    // element. One Undo brings both back.
    PressKey(VK_DOWN, VK_SHIFT);
    PressKey(VK_DELETE);
    ASSERT_EQ(captions.size(), 2u);
    EXPECT_EQ(captions[1].style.text, "d");
    EXPECT_EQ(Project().Selection(), (Element{ElementKind::Caption, 1}));
    Project().Undo();
    EXPECT_EQ(captions.size(), 4u);
}

TEST_F(CaptionsPage, AClickOnTheTimelineLeavesOnlyItsCaptionSelected)
{
    Import("Lines.srt", "1\n00:00:01,000 --> 00:00:03,000\na\n\n2\n00:00:04,000 --> 00:00:06,000\nb\n\n"
                        "3\n00:00:07,000 --> 00:00:09,000\nc\n");
    ASSERT_EQ(captions.size(), 3u);
    auto& timeline = *Find<TimelineWindow>(Window());
    const int track = Project().GetCurrentSequence().FindTrackOfType(TrackType::Text);
    // Either way the clicked caption already belongs to the list's selection. If the other one
    // stayed selected, the command would delete two and leave only 1 of 3.
    for (const int row : {0, 1}) {
        Click(List(), RowPoint(0));
        PressKey(VK_DOWN, VK_SHIFT);
        Click(
            timeline,
            timeline.Layout().ElementRect(Project().Content(), {ElementKind::Caption, row}, track).Center());
        PageCommand(ID_DELETE_CAPTION);
        ASSERT_EQ(captions.size(), 2u) << "in addition to caption " << row;
        Project().Undo();
    }
}

TEST_F(CaptionsPage, ADoubleClickDeletesOnlyOneCaption)
{
    for (int i = 0; i < 3; ++i) PageCommand(ID_ADD_CAPTION);
    Click(List(), RowPoint(0));
    // The second click must not hit the caption that has moved up: 3 - 1 = 2 remain.
    DoubleClick(GetDlgItem(GetParent(List()), ID_DELETE_CAPTION), {8, 8});
    EXPECT_EQ(captions.size(), 2u);
}

TEST_F(CaptionsPage, LosesTheStartTimesOfAllSelectedCaptions)
{
    for (const int ms : {1000, 5000, 9000}) {
        Project().SetPlayPosition(ms);
        PageCommand(ID_ADD_CAPTION);
    }
    Click(List(), RowPoint(0));
    PressKey(VK_DOWN, VK_SHIFT);
    PageCommand(ID_REMOVE_START_TIME);
    EXPECT_EQ(captions[0].startMs, -1);
    EXPECT_EQ(captions[1].startMs, -1);
    EXPECT_EQ(captions[2].startMs, 9000);
}

TEST_F(CaptionsPage, AStartTimeNearTheEndDoesNotLengthenTheProject)
{
    const int64_t endMs = Project().GetDuration();
    Import("Lines.txt", "a\nb");
    // Lines of a text file come without start times and with 4 seconds each. Row 0 starts 2000 ms
    // before the end and is cut to 2000; row 1 starts 4000 ms before it and just fits.
    for (const int row : {0, 1}) {
        Click(List(), RowPoint(row));
        Project().SetPlayPosition(endMs - 2000 * (row + 1));
        PageCommand(ID_SET_START_TIME);
        EXPECT_EQ(captions[row].startMs, endMs - 2000 * (row + 1));
        EXPECT_EQ(captions[row].durationMs, 2000 * (row + 1));
    }
    EXPECT_EQ(Project().GetDuration(), endMs);
    // That was a mistake, so the first caption needs all of its time again.
    Click(List(), RowPoint(0));
    // Must follow the click, because clicking a row with a start time moves the play position. At
    // 1000 there is room again, so the cut 2 seconds grow back to 4.
    Project().SetPlayPosition(1000);
    PageCommand(ID_SET_START_TIME);
    EXPECT_EQ(Row(0), "0:0:1.00|0:0:4.00|a|");
}

TEST_F(CaptionsPage, FilesAndTimesOfSeveralCaptionsDoNotLengthenTheProject)
{
    // SAMI gives no end times: a lasts until b begins, 19 - 14 = 5 seconds, and b, the last one,
    // is cut by the project's end to 20 - 19 = 1.
    Import("a.smi", "<BODY><SYNC Start=14000><P>a<SYNC Start=19000><P>b");
    EXPECT_EQ(Row(0) + Row(1), "0:0:14.00|0:0:5.00|a|0:0:19.00|0:0:1.00|b|");
    Click(List(), RowPoint(0));
    PressKey(VK_DOWN, VK_SHIFT);
    const auto setDuration = [&](const char* seconds) {
        InDialog(ID_SET_CAPTION_DURATION, IDOK,
                 [&](CWnd& dialog) { dialog.SetItemText(IDC_DURATION_SECONDS, seconds); });
        return Row(0) + Row(1);
    };
    EXPECT_EQ(setDuration("3"), "0:0:14.00|0:0:3.00|a|0:0:19.00|0:0:1.00|b|");
    const auto move = [&](const char* seconds) {
        InDialog(ID_BATCH_SET_TIME, IDOK,
                 [&](CWnd& dialog) { dialog.SetItemText(IDC_TIMING_STEP, seconds); });
        return Row(0) + Row(1);
    };
    // b was asked to last 3 seconds but had room for only 1. At 14 it gets all 3, and at 18 it is
    // cut again to 20 - 18 = 2.
    EXPECT_EQ(move("-5"), "0:0:9.00|0:0:3.00|a|0:0:14.00|0:0:3.00|b|") << "the end no longer shortens it";
    EXPECT_EQ(move("4"), "0:0:13.00|0:0:3.00|a|0:0:18.00|0:0:2.00|b|");
    EXPECT_EQ(Project().GetDuration(), 20'000);

    // From 18 on, 8 seconds reach to 26, beyond the last clip. Such a caption is cut neither by
    // the move nor by the new duration, although 19 + 5 = 24 is still past the end.
    Project().Change([](ProjectContent& content) { content.captions[1].durationMs = 8000; });
    EXPECT_EQ(move("1"), "0:0:14.00|0:0:3.00|a|0:0:19.00|0:0:8.00|b|") << "the user wants it on black";
    EXPECT_EQ(setDuration("5"), "0:0:14.00|0:0:5.00|a|0:0:19.00|0:0:5.00|b|");
    EXPECT_EQ(TakeMessages(), "");
    PageCommand(ID_DELETE_ALL_CAPTIONS);
    Import("uncut.srt", "1\n00:00:19,000 --> 00:00:22,000\na\n\n2\n00:00:25,000 --> 00:00:27,000\nb\n");
    EXPECT_TRUE(TakeMessages().starts_with("Captions of this file that begin after the last clip: 1."));
    EXPECT_EQ(Row(0) + Row(1), "0:0:19.00|0:0:3.00|a|0:0:25.00|0:0:2.00|b|");
}

TEST_F(CaptionsPage, ALongerStepGivesAllShortenedCaptionsTheSameDuration)
{
    Import("Lines.txt", "a\nb\nc");
    TakeMessages();
    // The first caption begins one step after the play position, 13 + 2 = 15, so the position has
    // to be set before the dialog opens.
    const auto arrange = [&](int64_t fromMs, const char* seconds) {
        Project().SetPlayPosition(fromMs);
        InDialog(ID_BATCH_SET_TIME, IDOK, [&](CWnd& dialog) {
            SlideTo(dialog.Item(IDC_TIMING_START_TIME), VK_DOWN);
            dialog.SetItemText(IDC_TIMING_STEP, seconds);
        });
        return Row(0) + Row(1) + Row(2);
    };
    // a and b are cut to the step of 2 so that they do not cover the next one, and c is cut by the
    // project's end to 20 - 19 = 1. The longer step gives them all 4 seconds again.
    EXPECT_EQ(arrange(13'000, "2"), "0:0:15.00|0:0:2.00|a|0:0:17.00|0:0:2.00|b|0:0:19.00|0:0:1.00|c|");
    EXPECT_EQ(arrange(0, "5"), "0:0:5.00|0:0:4.00|a|0:0:10.00|0:0:4.00|b|0:0:15.00|0:0:4.00|c|");

    Project().Change([](ProjectContent& content) {
        for (CaptionItem& caption : content.captions) caption.durationMs = 2500;
    });
    EXPECT_EQ(arrange(0, "2"), "0:0:2.00|0:0:2.00|a|0:0:4.00|0:0:2.00|b|0:0:6.00|0:0:2.50|c|");
    // a and b return to the 2.50 that c has kept, not to the default of 4.00.
    EXPECT_EQ(arrange(0, "5"), "0:0:5.00|0:0:2.50|a|0:0:10.00|0:0:2.50|b|0:0:15.00|0:0:2.50|c|");
}

TEST_F(CaptionsPage, ACorrectedFileCanReplaceTheCaptionsThatItWouldCover)
{
    Import("a.srt", "1\n00:00:08,000 --> 00:00:09,000\nabove\n\n2\n00:00:01,000 --> 00:00:03,000\nteh\n\n"
                    "3\n00:00:03,000 --> 00:00:05,000\nend\n");
    // At another height, this caption is not covered by the new one at the same time. The caption
    // named end is not counted either, since it begins at 3000, just when the corrected one ends.
    // That leaves 1.
    Project().Change([](ProjectContent& content) { content.captions[0].style.displayRect.y = 0; });
    const std::vector<CaptionItem> before = captions;
    const CString corrected =
        "1\n00:00:01,200 --> 00:00:03,000\nthe\n\n2\n00:00:08,000 --> 00:00:09,000\nnew\n";
    for (const auto& [answer, texts] : {std::pair(IDCANCEL, "above teh end "),
                                        {IDNO, "above teh end the new "},
                                        {IDYES, "above end the new "}}) {
        answers = {answer};
        Import("a.srt", corrected);
        EXPECT_TRUE(TakeMessages().ends_with("as those of this file: 1.\nReplace them? Otherwise, the texts "
                                             "will cover each other."));
        CString found;
        for (const CaptionItem& caption : captions) found += caption.style.text + " ";
        EXPECT_EQ(found, texts);
        // Cancel adds no step, so an Undo after it would take back an earlier change instead.
        if (answer != IDCANCEL) Project().Undo();
        EXPECT_TRUE(captions == before);
    }
}

TEST_F(CaptionsPage, ReportsWhichTimesHaveChanged)
{
    Import("Lines.txt", "a\nb\nc");
    EXPECT_TRUE(TakeMessages().starts_with("These captions have no times yet"));
    Project().Change([](ProjectContent& content) {
        // The starts become 5000, 3000 and 1000. Taking 2 seconds off gives 3000 and 1000, but the
        // third would fall to -1000 and therefore keeps its time.
        for (int i = 0; i < 3; ++i) content.captions[i].startMs = 5000 - i * 2000;
    });
    InDialog(ID_BATCH_SET_TIME, IDOK, [](CWnd& dialog) {
        dialog.SetItemText(IDC_TIMING_STEP, "2");
        Click(dialog.Item(IDC_TIMING_DECREASE));
    });
    EXPECT_EQ(captions[1].startMs, 1000);
    EXPECT_EQ(captions[2].startMs, 1000);
    EXPECT_TRUE(TakeMessages().starts_with("Caption 3 and those after it keep their times"));

    Click(List(), RowPoint(1));
    // The second caption begins at 1000. With 2.5 seconds it ends at 3500 and covers the first,
    // which now starts at 3000; with 2 it ends exactly there. Its overlap with the third existed
    // before and gives no message.
    for (const auto& [seconds, coversNext] : {std::pair("2.5", true), {"2", false}}) {
        InDialog(ID_SET_CAPTION_DURATION, IDOK,
                 [&](CWnd& dialog) { dialog.SetItemText(IDC_DURATION_SECONDS, seconds); });
        EXPECT_EQ(TakeMessages().starts_with("Some texts now cover each other"), coversNext) << seconds;
    }
}

// Project files store only the first bytes of a font's name.
TEST_F(CaptionsPage, AFontIsFoundByTheBeginningOfItsName)
{
    const LongNamedFont regular(400), bold(700);
    for (const auto& [weight, name] : {std::pair(400, regular.name), {700, bold.name}}) {
        // The stored form shortens the name, and the way through the Windows font structure has to
        // yield the full one again.
        const TextFont stored = FromStored(ToStored({{.weight = weight}, name}));
        EXPECT_EQ(FromLogFont(ToLogFont(stored)).face, name);
        EXPECT_EQ(InstalledFace(name, weight), name);
    }
    EXPECT_EQ(InstalledFace("筆記デジタル手本字体 NP-", 400), "筆記デジタル手本字体 NP-");
    EXPECT_EQ(InstalledFace("Liberation", 400), "Liberation") << "the name of a font that is not installed";
}

TEST_F(CaptionsPage, LinesOfATextGetTheirTimes)
{
    Import("Lines.TXT", "a\nb\nc\nd");
    TakeMessages();
    Project().SetPlayPosition(1000);
    Click(List(), RowPoint(1));
    // This caption has no start time yet, so the click leaves the play position alone.
    EXPECT_EQ(Project().PlayPosition(), 1000);
    PressKey(VK_DOWN, VK_SHIFT);
    InDialog(
        ID_SET_CAPTION_DURATION, IDOK,
        [&](CWnd& dialog) {
            // 0 is refused and the dialog stays open, so the same run can go on with a valid
            // value. The comma in the next one counts as a decimal separator and gives 2.30.
            dialog.SetItemText(IDC_DURATION_SECONDS, "0");
            dialog.Send(WM_COMMAND, IDOK);
            EXPECT_EQ(TakeMessages(), "Invalid duration.");
            dialog.SetItemText(IDC_DURATION_SECONDS, "2,3");
        },
        "caption-duration");
    InDialog(
        ID_BATCH_SET_TIME, IDOK,
        [](CWnd& dialog) {
            // Starts the run at b, so a stays without a time. b begins at the play position plus
            // one step, 1 + 3 = 4, and the run goes on to d at 10, though d is not selected. The
            // step is typed as a full-width digit.
            SlideTo(dialog.Item(IDC_TIMING_START_CAPTION), VK_DOWN);
            SlideTo(dialog.Item(IDC_TIMING_START_TIME), VK_DOWN);
            dialog.SetItemText(IDC_TIMING_STEP, "３");
        },
        "caption-timing");
    EXPECT_EQ(Row(0) + Row(1) + Row(2) + Row(3),
              "|0:0:4.00|a|0:0:4.00|0:0:2.30|b|0:0:7.00|0:0:2.30|c|0:0:10.00|0:0:4.00|d|");
    InDialog(ID_BATCH_SET_TIME, IDOK, [](CWnd& dialog) {
        Click(dialog.Item(IDC_TIMING_INCREASE));
        // c moves from 7.00 to 7.01 and lasts 0.01 longer. d begins after this end time and stays
        // as it is.
        dialog.SetItemText(IDC_TIMING_END_TIME, "00:00:08:18");
    });
    EXPECT_TRUE(TakeMessages().starts_with("Captions without a start time were skipped"));
    EXPECT_EQ(Row(2) + Row(3), "0:0:7.01|0:0:2.31|c|0:0:10.00|0:0:4.00|d|");

    PageCommand(ID_SET_START_TIME);
    EXPECT_EQ(captions[1].startMs, 1000);
    PageCommand(ID_REMOVE_START_TIME);
    EXPECT_EQ(captions[1].startMs, -1);
    EXPECT_TRUE(Reopened().captions == captions);
    PageCommand(ID_REMOVE_ALL_START_TIMES);
    Export("none.srt", 2);
    EXPECT_TRUE(TakeMessages().starts_with("Nothing was written"));
}

TEST_F(CaptionsPage, ImportsEveryEncodingAndReportsUnreadableFiles)
{
    const CString text = "1\n00:00:12,000 --> 00:00:13,000\nÜber 字幕";
    const std::wstring wide = Wide(text);
    // wchar_t has two bytes on Windows, so this memory is UTF-16 in little endian order. Swapping
    // each pair of bytes makes it big endian.
    const CString little(reinterpret_cast<const char*>(wide.data()), 2 * wide.size());
    CString big = little;
    for (size_t i = 0; i < big.size(); i += 2) std::swap(big[i], big[i + 1]);
    // UTF-8 and both orders of UTF-16 come with and without a byte order mark. Two cases end
    // within a character, and just that one is dropped. In the last case E9 could also begin a cut
    // UTF-8 character, but no complete one precedes it, and it is read as a single byte.
    const std::pair<CString, CString> cases[]{{text, "Über 字幕"},
                                              {"\xEF\xBB\xBF" + text, "Über 字幕"},
                                              {"\xFF\xFE" + little, "Über 字幕"},
                                              {"\xFE\xFF" + big, "Über 字幕"},
                                              {little, "Über 字幕"},
                                              {big.substr(0, big.size() - 1), "Über 字"},
                                              {text.substr(0, text.size() - 1), "Über 字"},
                                              {"1\n0:0:12 --> 0:0:13\nCaf\xE9", "Café"}};
    for (const auto& [bytes, expected] : cases) {
        answers = {IDNO}; // keeps the former ones, which have the same time
        Import("a.srt", bytes);
        EXPECT_EQ(Row(List().Selected()), "0:0:12.00|0:0:1.00|" + expected + "|");
    }
    TakeMessages();
    Project().SetPlayPosition(12'500);
    EXPECT_EQ(ColorAt(88, 85), 0u);

    for (const char* name : {"b.srt", "b.smi", "b.cap", "b.sub"}) {
        Import(name, "nothing of the kind");
        EXPECT_TRUE(TakeMessages().starts_with("No captions could be read")) << name;
    }
    // The failed imports left nothing to undo, so this takes back the last successful one: 8 - 1 =
    // 7.
    Project().Undo();
    EXPECT_EQ(captions.size(), std::size(cases) - 1);
}

TEST_F(CaptionsPage, ExchangesFilesWithTheFFmpegTools)
{
    // 3'723'040 ms are 1 h, 2 min and 3.04 s. The empty line within the text would normally end a
    // SubRip entry, and the order differs from that of the start times, by which the exported
    // entries are sorted.
    const std::vector<CaptionItem> ours{{3'723'040, 1500, {.text = "Späť\r\n\r\n二行", .textColor = 255}},
                                        {-1, 4000, {.text = "Untimed"}},
                                        {1500, 2500, {.text = "Hi"}}};
    Project().Change([&](ProjectContent& content) { content.captions = ours; });
    Export("ours.srt", 2);
    EXPECT_EQ(Probe(Path("ours.srt"), "packet=pts,duration"),
              "pts=1500\nduration=2500\npts=3723040\nduration=1500\n");
    EXPECT_TRUE(ReadWholeFile(Path("ours.srt"))->starts_with("\uFEFF1\r\n"));
    EXPECT_EQ(TakeMessages(), "The SubRip file lacks the captions without a start time: 1.");
    Export("ours.txt", 0);
    EXPECT_TRUE(TakeMessages().starts_with("The text file contains no times"));
    EXPECT_EQ(ReadTextFile(Path("ours.txt")), "Späť 二行\r\nUntimed\r\nHi\r\n");
    Export("ours.cap", 1);
    PageCommand(ID_DELETE_ALL_CAPTIONS);
    WithFile(ID_IMPORT_CAPTIONS, "ours.cap");
    // Unlike the other two formats, this one also keeps the colour, the order and the missing
    // start time.
    EXPECT_TRUE(captions == ours);

    // ASS stores hundredths of a second. All times here are multiples of 10 ms, so they come
    // through unchanged.
    ASSERT_EQ(Convert("ours.srt", "between.ass"), 0);
    ASSERT_EQ(Convert("between.ass", "theirs.srt"), 0);
    PageCommand(ID_DELETE_ALL_CAPTIONS);
    WithFile(ID_IMPORT_CAPTIONS, "theirs.srt");
    EXPECT_EQ(Row(0) + Row(1), "0:0:1.50|0:0:2.50|Hi|1:2:3.04|0:0:1.50|Späť 二行|");
    EXPECT_TRUE(TakeMessages().starts_with("Captions of this file that begin after the last clip: 1."));

    PageCommand(ID_DELETE_ALL_CAPTIONS);
    Import("a.smi", "<SAMI><BODY>\n<SYNC Start=1000><P Class=enCC>One<br>two\n<SYNC Start=2500><P "
                    "Class=enCC>&nbsp;\n</BODY></SAMI>");
    // The entry with only a non-breaking space shows nothing and serves as the end: 2500 - 1000 =
    // 1500 ms.
    EXPECT_EQ(Row(0), "0:0:1.00|0:0:1.50|One two|");
    ASSERT_EQ(Convert("a.smi", "sami.srt"), 0);
    PageCommand(ID_DELETE_ALL_CAPTIONS);
    WithFile(ID_IMPORT_CAPTIONS, "sami.srt");
    ASSERT_GE(captions.size(), 1u);
    EXPECT_EQ(Row(0), "0:0:1.00|0:0:1.50|One two|");

    EXPECT_EQ(TakeMessages(), "");
    // ours.txt exists as a file, so it cannot serve as a folder and the write is bound to fail.
    Export("ours.txt\\inside a file.srt", 2);
    EXPECT_TRUE(TakeMessages().starts_with("This file cannot be written"));
}

} // namespace
