#include <gmock/gmock.h>

#include "spare/skin/treelistvariants.h"
#include "editor/dialogs/cursors/cursorpictures.h"
#include "editor/dialogs/cursors/resource.h"
#include "editor/dialogs/markers/resource.h"
#include "editor/dialogs/quizzes/resource.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/resource.h"
#include "framework/file.h"
#include "recfile/overlays/cursorpicture.h"
#include "skin/controls/colorpickerbutton.h"
#include "skin/lists/treelistframe.h"
#include "tests/editor/panels/listeditor.h"
#include "tests/support/waiting.h"

using namespace testing;

namespace {

struct MarkersPage : ListEditor
{
    MarkersPage() : ListEditor(PageNumber::Markers) {}
};

TEST_F(MarkersPage, NamesMarkersAndSplitsAtThemInOneStep)
{
    for (const int ms : {15000, 2500}) {
        Project().SetPlayPosition(ms);
        PageCommand(ID_ADD_MARKER_ROW);
    }
    for (const int button : {IDCANCEL, IDOK}) {
        EXPECT_EQ(Row(0), "Marker2|2.50||");
        InDialog(
            ID_PROPERTIES, button,
            [this](CWnd& dialog) {
                dialog.SetItemText(IDC_MARKER_NAME, "Начало");
                dialog.SetItemText(IDC_MARKER_MEMO, "one\r\ntwo");
                PressEscOnce(dialog);
            },
            "marker-properties");
    }
    EXPECT_EQ(std::exchange(answers, {}).size(), 1u) << "\"Ok\" asks nothing";
    TakeMessages();
    EXPECT_EQ(Reopened().markers[0], (MarkerItem{2500, "Начало", "one\r\ntwo"}));
    TakePicture(Window().TaskPane(), "markers-page");
    Click(List(), RowPoint(1));
    EXPECT_EQ(Project().PlayPosition(), 15000);

    const auto starts = [this] {
        std::vector<int64_t> times;
        for (const TimelineItem& clip : FirstTrack().items) times.push_back(clip.startMs);
        return times;
    };
    PageCommand(ID_SPLIT_ALL_BY_SELECTED);
    EXPECT_THAT(starts(), ElementsAre(0, 10000, 15000));
    Project().Undo();
    Project().Select({ElementKind::Item, 1, 0});
    PageCommand(ID_SPLIT_TRACK_BY_ALL);
    EXPECT_THAT(starts(), ElementsAre(0, 2500, 10000, 15000));
    EXPECT_EQ(Project().Selection(), (Element{ElementKind::Item, 2, 0})) << "the first part of the same clip";
    Project().Undo();
    EXPECT_THAT(starts(), ElementsAre(0, 10000));
    EXPECT_EQ(TakeMessages(), "");
    PageCommand(ID_DELETE_ALL_MARKERS);
    PageCommand(ID_SPLIT_ALL_BY_ALL);
    EXPECT_THAT(TakeMessages(), testing::StartsWith("Nothing was split"));
    PageCommand(ID_SPLIT_ALL_BY_SELECTED);
    EXPECT_THAT(TakeMessages(), testing::StartsWith("Please select an item.\n"));
    EXPECT_THAT(Reopened().markers, IsEmpty());
}

struct CursorPage : ListEditor
{
    CursorPage() : ListEditor(PageNumber::CursorEffects) {}
    static void Choose(CWnd& dialog, int id, int index)
    {
        SendMessageW(dialog.Item(id), CB_SETCURSEL, index, 0);
        dialog.Send(WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), LPARAM(dialog.Item(id)));
    }
    const CursorEffectItem& Effect() { return Project().Content().cursorEffects.at(0); }
    static CursorEffectItem NewEffect(int64_t startMs = 0)
    {
        constexpr CursorMark asRecorded{CursorMark::AsRecorded};
        return {.startMs = startMs, .leftClick = asRecorded, .rightClick = asRecorded};
    }
};

TEST_F(CursorPage, AnEffectIsPreviewedAndASecondEditKeepsIt)
{
    Project().SetPlayPosition(1250);
    PageCommand(ID_ADD_CURSOR_EFFECT);
    EXPECT_EQ(Row(0), "1.24|quarters.bmp|"); // the start of the visible frame
    for (const int button : {IDCANCEL, IDOK}) {
        EXPECT_EQ(Effect(), NewEffect(1240));
        InDialog(
            ID_EDIT_CURSOR_EFFECT, button,
            [&](CWnd& dialog) {
                Click(dialog.Item(IDC_SELECTED_CURSOR));
                Choose(dialog, IDC_CURSOR_LIST, 4);
                SlideTo(dialog.Item(IDC_CURSOR_SIZE), VK_NEXT);
                dynamic_cast<ColorPickerButton&>(*CWnd::FromHandle(dialog.Item(IDC_DECORATION_COLOR)))
                    .SetColor(RGB(255, 220, 0));
                Choose(dialog, IDC_DECORATION_SHAPE, 13);
                SlideTo(dialog.Item(IDC_DECORATION_SIZE), VK_END);
                Choose(dialog, IDC_DECORATION_TRANSPARENCY, 1);
                Choose(dialog, IDC_RIGHT_CLICK_SHAPE, 15);
                EXPECT_EQ(Effect().decoration, (CursorMark{13, RGB(255, 220, 0), 32, 32}));
            },
            "cursor-settings");
    }
    const CursorEffectItem chosen = Effect();
    EXPECT_EQ(chosen.cursorImage, LoadCursorPicture(ShippedCursorPictures().at(4)));
    EXPECT_EQ(chosen.cursorImage.Picture().pixels.back() >> 24, 0u) << "its corner is transparent";
    EXPECT_EQ(chosen.rightClick.shape, 15);
    EXPECT_EQ(Reopened().cursorEffects.at(0), chosen);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK,
             [](CWnd& dialog) { EXPECT_TRUE(IsWindowEnabled(dialog.Item(IDC_CURSOR_LIST))); });
    EXPECT_EQ(Effect(), chosen);
    Project().SetPlayPosition(2000);
    PageCommand(ID_ADD_CURSOR_EFFECT);
    CursorEffectItem next = Project().Content().cursorEffects.at(1);
    next.startMs = chosen.startMs;
    EXPECT_EQ(next, chosen) << "Nothing changes before the user edits it.";
    Project().Undo();
    Project().Undo();
    EXPECT_TRUE(Effect().cursorImage.IsEmpty());
}

TEST_F(CursorPage, AShapeWithoutAPictureIsATransparentHighlight)
{
    const auto expectLive = [](const CWnd& dialog, bool isLive) {
        for (const int id : {IDC_DECORATION_COLOR, IDC_DECORATION_SIZE, IDC_DECORATION_TRANSPARENCY})
            EXPECT_EQ(IsWindowEnabled(dialog.Item(id)) != 0, isLive) << id;
        EXPECT_FALSE(IsWindowEnabled(dialog.Item(IDC_LEFT_CLICK_COLOR))) << "The recorded ring has its own.";
    };
    PageCommand(ID_ADD_CURSOR_EFFECT);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [&](CWnd& dialog) { expectLive(dialog, false); });
    CursorEffectItem expected = NewEffect();
    EXPECT_EQ(Effect(), expected);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [&](CWnd& dialog) {
        Choose(dialog, IDC_DECORATION_SHAPE, 13);
        expectLive(dialog, true);
    });
    expected.decoration = {13, RGB(255, 220, 0), 32, 32};
    expected.decorationTransparency = CursorEffectItem::Translucent;
    EXPECT_EQ(Effect(), expected);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK,
             [](CWnd& dialog) { Choose(dialog, IDC_DECORATION_TRANSPARENCY, 0); });
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [](CWnd&) {});
    EXPECT_EQ(Effect().decorationTransparency, CursorEffectItem::Opaque);
}

TEST_F(CursorPage, TheRecordedCursorCanBeShownUnchanged)
{
    PageCommand(ID_ADD_CURSOR_EFFECT);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [](CWnd& dialog) { Choose(dialog, IDC_DECORATION_SHAPE, 13); });
    const CursorEffectItem highlighted = Effect();
    const auto toggle = [&](CWnd& dialog) {
        Click(dialog.Item(IDC_SHOW_CURSOR));
        return IsWindowEnabled(dialog.Item(IDC_DECORATION_SHAPE)) != 0;
    };
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [&](CWnd& dialog) {
        EXPECT_FALSE(toggle(dialog));
        EXPECT_EQ(Effect(), CursorEffectItem{.asRecorded = true});
        EXPECT_TRUE(toggle(dialog));
    });
    EXPECT_EQ(Effect(), highlighted);
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, toggle, "cursor-plain");
    EXPECT_EQ(Effect(), CursorEffectItem{.asRecorded = true});
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, [](CWnd&) {});
    EXPECT_EQ(Effect(), CursorEffectItem{.asRecorded = true});
    InDialog(ID_EDIT_CURSOR_EFFECT, IDOK, toggle);
    EXPECT_EQ(Effect(), NewEffect()) << "The rings around clicks must stay.";
}

TEST_F(CursorPage, SaysThatTheCursorOfAFilmCantBeChanged)
{
    PageCommand(ID_ADD_CURSOR_EFFECT);
    for (const bool isRecording : {false, true}) {
        Project().Change([=](ProjectContent& content) {
            TimelineItem& clip = content.sequence.tracks[0].items[0];
            clip.itemKind = ItemKind::Video;
            clip.fromRecording = isRecording;
            content.sequence.tracks[1].items = {clip}; // the sound of a recording has no cursor
            content.sequence.tracks[1].items[0].itemKind = ItemKind::Audio;
            content.sequence.tracks[1].items[0].fromRecording = true;
        });
        InDialog(ID_EDIT_CURSOR_EFFECT, IDCANCEL, [](CWnd&) {});
        EXPECT_EQ(TakeMessages().find("the cursor is a part of") != CString::npos, !isRecording);
    }
}

TEST_F(CursorPage, ACursorFileKeepsItsTransparency)
{
    // A cursor file with 2 x 2 pixels of 32 bits, starting with the bottom row. Only the upper left pixel is
    // opaque, and it is red.
    const uint16_t head[]{0, 2, 1, 0x0202, 0, 0, 0, 64, 0, 22, 0};
    const uint32_t body[]{40, 2, 4, 0x200001, 0, 0, 0, 0, 0, 0, 0, 0, 0xFFFF0000, 0, 0xC0, 0x40};
    const CString path = folder.path + "\\red.CUR";
    ASSERT_TRUE(ReplaceWholeFile(path, CString(reinterpret_cast<const char*>(head), sizeof head) +
                                           CString(reinterpret_cast<const char*>(body), sizeof body)));
    const PixelPicture picture = LoadCursorPicture(path);
    ASSERT_FALSE(picture.IsEmpty());
    EXPECT_EQ(picture.pixels.front(), 0xFFFF0000);
    EXPECT_EQ(picture.pixels.back() >> 24, 0u);
    ASSERT_TRUE(ReplaceWholeFile(path, "no cursor"));
    EXPECT_TRUE(LoadCursorPicture(path).IsEmpty());
}

struct QuizPage : ListEditor
{
    QuizPage() : ListEditor(PageNumber::Quiz) {}
    TreeListCtrl& Tree() { return Find<TreeListFrame>(Window().TaskPane())->tree; }
    const std::vector<QuizItem>& Items() { return Project().Content().quizItems; }

    void Add(int command, int64_t ms, int typeButton, const CString& name)
    {
        Project().SetPlayPosition(ms);
        WhenDialogOpens([=, this](CWnd& type) {
            Click(type.Item(typeButton));
            TakePicture(type, "answer-type");
            EXPECT_EQ(LayoutFaults(type), "");
            type.Send(WM_COMMAND, IDOK);
            WhenDialogOpens([=](CWnd& settings) {
                settings.SetItemText(IDC_QUIZ_NAME, name);
                TakePicture(settings, "quiz-settings");
                EXPECT_EQ(LayoutFaults(settings), "");
                EXPECT_FALSE(IsWindowEnabled(settings.Item(IDC_QUIZ_FEEDBACK))) << "viewers don't see it yet";
                settings.Send(WM_COMMAND, IDOK);
            });
        });
        PageCommand(command);
    }
    static void InNewAnswer(CWnd& editor, const std::function<void(CWnd& dialog)>& user)
    {
        editor.Post([&] { user(*CWnd::FromHandle(GetLastActivePopup(GetAncestor(editor, GA_ROOTOWNER)))); });
        editor.Send(WM_COMMAND, IDC_ADD_ANSWER);
    }
    static void AddAnswer(CWnd& editor, const CString& text)
    {
        InNewAnswer(editor, [&](CWnd& dialog) {
            dialog.SetItemText(IDC_ANSWER_TEXT, text);
            TakePicture(dialog, "answer-feedback");
            EXPECT_EQ(LayoutFaults(dialog), "");
            dialog.Send(WM_COMMAND, IDOK);
        });
    }
};

TEST_F(QuizPage, UndoingAnInsertionKeepsTheSelectedQuiz)
{
    Project().Change([](ProjectContent& content) {
        for (const char* name : {"One", "Two", "Three"})
            content.quizItems.push_back({.startMs = 5000, .name = name});
    });
    Project().Change([](ProjectContent& content) {
        content.quizItems.insert(content.quizItems.begin(), {.startMs = 1000, .name = "New"});
    });
    Project().Select({ElementKind::QuizItem, 2});
    Project().Select({ElementKind::Item, 0, 0});
    Project().Undo();
    answers = {IDYES, IDYES};
    PageCommand(ID_DELETE_QUIZ_ENTRY);
    ASSERT_EQ(Items().size(), 2u);
    EXPECT_EQ(Items()[0].name + Items()[1].name, "OneThree");
    PageCommand(ID_DELETE_QUIZ_ENTRY);
    ASSERT_EQ(Items().size(), 1u) << "the next one is selected";
    EXPECT_EQ(Items()[0].name, "One");
}

TEST_F(QuizPage, EscDropsNoTypedAnswerWithoutAQuestion)
{
    Add(ID_ADD_QUIZ, 3000, IDC_ANSWER_SELECTION, "Test");
    InDialog(ID_ADD_QUESTION, IDCANCEL, [this](CWnd& editor) {
        InNewAnswer(editor, [this](CWnd& dialog) {
            const CString typed = "F7 pauses.\r\nF8 stops.";
            Click(dialog.Item(IDC_PERSONAL_FEEDBACK));
            dialog.SetItemText(IDC_ANSWER_DETAIL, typed);
            for (const int choice : {IDC_DEFAULT_FEEDBACK, IDC_PERSONAL_FEEDBACK}) {
                Click(dialog.Item(choice));
                EXPECT_EQ(dialog.ItemText(IDC_ANSWER_DETAIL), choice == IDC_PERSONAL_FEEDBACK ? typed : "");
            }
            PressEscOnce(dialog);
            PressKey(VK_ESCAPE);
        });
        EXPECT_TRUE(answers.empty());
        TakeMessages();
        InNewAnswer(editor, [](CWnd&) { PressKey(VK_ESCAPE); });
        EXPECT_EQ(TakeMessages(), "") << "nothing was typed";
    });
}

TEST_F(QuizPage, EscAsksIfANameOrAFeedbackWasTyped)
{
    Project().Change([](ProjectContent& content) {
        content.quizItems = {{.name = "Opinion", .feedback = "Thanks", .feedbackAfterAll = true}};
    });
    Project().Select({ElementKind::QuizItem, 0});
    const auto hideFeedback = [](const CWnd& dialog) { Click(dialog.Item(IDC_QUIZ_SHOW_FEEDBACK)); };
    InDialog(ID_EDIT_QUIZ_ENTRY, IDCANCEL, hideFeedback);
    EXPECT_EQ(TakeMessages(), "") << "nothing was typed";
    for (const int typed : {IDC_QUIZ_NAME, IDC_QUIZ_FEEDBACK})
        InDialog(ID_EDIT_QUIZ_ENTRY, IDCANCEL, [&](CWnd& dialog) {
            dialog.SetItemText(typed, "Typed");
            hideFeedback(dialog);
            PressEscOnce(dialog);
        });
}

TEST_F(QuizPage, QuestionsAreCreatedMovedAndSaved)
{
    Add(ID_ADD_SURVEY, 12500, IDC_ANSWER_SIMPLE, "Opinion");
    InDialog(ID_ADD_QUESTION, IDOK, [](CWnd& dialog) { dialog.SetItemText(IDC_QUESTION_TEXT, "Что ещё?"); });
    InDialog(ID_ADD_QUESTION, IDOK, [](CWnd&) {});
    Add(ID_ADD_QUIZ, 3000, IDC_ANSWER_SELECTION, "Test");
    for (const int button : {IDCANCEL, IDOK})
        InDialog(
            ID_ADD_QUESTION, button,
            [this](CWnd& dialog) {
                dialog.SetItemText(IDC_QUESTION_TEXT, "Which key stops?");
                for (const char* text : {"F7", "F8"}) AddAnswer(dialog, text);
                Click(dialog.Item(IDC_ANSWER_UP));
                PressEscOnce(dialog);
            },
            "question-editor");
    EXPECT_EQ(std::exchange(answers, {}).size(), 1u) << "\"Ok\" asks nothing";
    InDialog(ID_ADD_QUESTION, IDCANCEL, [](CWnd&) {}); // nothing was typed
    EXPECT_EQ(TakeMessages(), "");
    InDialog(ID_ADD_QUESTION, IDOK, [](CWnd& dialog) { dialog.SetItemText(IDC_QUESTION_TEXT, "First"); });
    PageCommand(ID_QUIZ_ENTRY_UP);
    PageCommand(ID_QUIZ_ENTRY_UP);
    TakePicture(Window(), "quiz-page");

    const std::vector<QuizItem> expected{
        {.startMs = 3000,
         .kind = QuizItem::Quiz,
         .name = "Test",
         .questions = {{.text = "First"}, {.text = "Which key stops?", .answers = {{"F8"}, {"F7"}}}}},
        {.startMs = 12500,
         .answerType = SimpleAnswer,
         .name = "Opinion",
         .questions = {{.text = "Что ещё?", .answerType = SimpleAnswer}}}};
    EXPECT_EQ(Reopened().quizItems, expected);

    Click(Tree(), Tree().ItemRect(Tree().GetRootChildAt(1), true).Center());
    WaitUntil([&] { return Project().PlayPosition() == 12500; });
    Project().SetPlayPosition(0);
    Click(Tree(), Tree().ItemRect(Tree().GetRootChildAt(1), true).Center());
    WaitUntil([&] { return Project().PlayPosition() == 12500; });
    InDialog(ID_EDIT_QUIZ_ENTRY, IDOK, [](CWnd& dialog) {
        dialog.SetItemText(IDC_QUIZ_NAME, "Renamed");
        Click(dialog.Item(IDC_QUIZ_SHOW_FEEDBACK));
        dialog.SetItemText(IDC_QUIZ_FEEDBACK, "Thanks");
        for (const char* const shown : {"", "Thanks", ""}) {
            Click(dialog.Item(IDC_QUIZ_SHOW_FEEDBACK));
            EXPECT_EQ(dialog.ItemText(IDC_QUIZ_FEEDBACK), shown);
        }
    });
    EXPECT_EQ(Items()[1].feedback, "");
    EXPECT_EQ(GetRootItemText(Tree(), 1, 0) + GetRootItemText(Tree(), 1, 1), "Renamed12.50");
    answers = {IDYES};
    PageCommand(ID_DELETE_QUIZ_ENTRY);
    EXPECT_EQ(Items().size(), 1u);
    for (int step = 0; step < 2; ++step) Project().Undo();
    EXPECT_EQ(Items(), expected);
    EXPECT_EQ(GetRootItemText(Tree(), 1, 0), "Opinion");

    Project().Change([](ProjectContent& content) { content.quizItems[0].questions[1].numbering = 6; });
    Project().Select({ElementKind::QuizItem, 0});
    InDialog(ID_EDIT_QUIZ_ENTRY, IDOK,
             [](CWnd& dialog) { SendMessageW(dialog.Item(IDC_QUIZ_NUMBERING), CB_SETCURSEL, 4, 0); });
    EXPECT_EQ(Items()[0].questions[0].numbering, 4);
    EXPECT_EQ(Items()[0].questions[1].numbering, 6);
}

} // namespace
