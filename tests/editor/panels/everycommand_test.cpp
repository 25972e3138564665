// Chooses every item of the menus once, in a project with several tracks, and compares what it has changed
// with what it says. The saved project must contain it. An item that isn't in the tables must be disabled.
#include <numeric>

#include "common/files/folders.h"
#include "editor/app/resource.h"
#include "editor/panels/callouts/resource.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/effects/resource.h"
#include "editor/panels/library/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/transitions/resource.h"
#include "editor/places.h"
#include "editor/timeline/commandtable.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "skin/controls/skinmenu.h"
#include "skin/lists/treelistctrl.h"
#include "tests/editor/panels/lessoneditor.h"

namespace {

// Commands and the names of what they change, in the order of `Changes`.
struct Result
{
    // The words that `Changes` must return, with one space between them. An empty string means
    // that the command is possible and changes nothing that `State` sees.
    const char* changes;
    std::vector<int> commands;
};
// These start other programs or open projects and windows, and have their own tests.
constexpr char elsewhere[] = "is tested elsewhere";

// One run of each test. `ResultOf` takes the first result that lists a command, so a command
// belongs in only one of them.
struct MenuCase
{
    // Becomes a part of the test's name, so it must be unique and consist of letters and digits.
    const char* name;
    int menu; // 0 stands for the timeline's tool bar
    std::optional<PageNumber> page;
    Element selected;
    std::vector<Result> results;
};

// Each test goes through `Items` and calls `Prepare` for every command it tries, so that no
// command sees what the one before it has done. `Run` then sends the command where its menu would
// send it, and `Now` waits until it has finished.
class EveryCommand : public LessonEditor, public testing::WithParamInterface<MenuCase>
{
protected:
    // What a command can change.
    struct State
    {
        ProjectContent content;
        Outcome outcome;
        // `Changes` compares these by index, so `Now` must list them in the same order each time.
        // The order is also that of the words in the tables.
        std::vector<std::pair<const char*, CString>> others;
    };

    EveryCommand()
    {
        // EXPECT is used because ASSERT returns a value-less `return`, which Google Test doesn't
        // support in constructors.
        EXPECT_TRUE(ReplaceWholeFile(folder.path + "\\lines.srt", "1\n00:00:01,000 --> 00:00:03,000\nHi\n"));
        // Answers the questions for files without a dialog. Only the first filter is looked at:
        // one with *.srt gets the captions written above, one with *.mlb gets the library, and
        // everything else gets the picture.
        AskForFiles = [this](const FileQuestion& question) -> FileAnswer {
            const auto offers = [&](const char* pattern) {
                return question.filters[0].patterns.find(pattern) != CString::npos;
            };
            // This comes before the filters, as a question for saving may offer the same patterns.
            // `Now` lists this folder, so a new file in it shows up as "file".
            if (question.kind == FileQuestion::Save) return {{saved.path + "\\out"}};
            if (offers("*.srt")) return {{folder.path + "\\lines.srt"}};
            return {{offers("*.mlb") ? LibraryPath() : picture}};
        };
    }

    // Both the answer to the question for a library and the file that `Now` reads. Importing a
    // library therefore imports the current one into itself, and the table expects its file to
    // change by that.
    static CString LibraryPath() { return Places().writableFolder + "\\Medias.mlb"; }

    State Now()
    {
        // Pumps at least once, so that posted messages are also handled when nothing is being
        // imported.
        do PumpMessages();
        while (Timeline().IsImporting());
        State state{Project().Content()};
        // Without a change, `before` is taken instead of calling `OutcomeOf` again. It must
        // therefore fit `start`. LeavesLockedTracksUnchanged changes `start`, but compares only
        // the content.
        state.outcome = state.content == start ? before : OutcomeOf(state.content);
        // Both strings are only compared, never taken apart, so they need no separators. Of the
        // files only the names count: overwriting an existing file isn't seen as a change.
        CString clips, files;
        for (const ClipboxRecord& clip : Project().ClipBox()) clips += clip.path;
        for (const CString& folder : {saved.path, Places().OutputFolder()})
            for (const CString& name : ListFilesInFolder(folder)) files += name;
        // Without marks the text is empty, so losing them counts as a change just as moving them
        // does. Marks from 500 to 2000 would give "500-2000".
        const auto marks = Timeline().commands.SelectedPart();
        state.others = {{"clipbox", clips},
                        {"library", ReadWholeFile(LibraryPath()).value_or("")},
                        {"file", files},
                        {"browser", std::to_string(browsed.size())},
                        {"page", std::to_string(int(Window().TaskPane().ShownPage()))},
                        {"position", std::to_string(Project().PlayPosition())},
                        {"marks", marks ? Format("%d-%d", int(marks->startMs), int(marks->endMs)) : ""},
                        {"zoom", std::to_string(Timeline().Layout().ZoomLevel())}};
        return state;
    }

    // Returns the words for everything that differs, always in the same order: picture, sound, the
    // parts of the project, then `others`. A command that removes a clip and the marks gives
    // "picture tracks marks", and a table with "marks tracks" would fail.
    static CString Changes(const State& before, const State& now)
    {
        // `Differences` returns a bit for each part. The order here decides the order of the
        // words.
        constexpr std::pair<unsigned, const char*> parts[]{
            {PartStructure, "tracks"},        {PartEffectSets, "effects"}, {PartMarkers, "markers"},
            {PartCallouts, "callouts"},       {PartCaptions, "captions"},  {PartCursorEffects, "cursors"},
            {PartTransitions, "transitions"}, {PartQuizItems, "quizzes"}};
        CString changes;
        if (now.outcome.pictures != before.outcome.pictures) changes += "picture ";
        if (now.outcome.sound != before.outcome.sound) changes += "sound ";
        for (const auto& [part, name] : parts)
            if (now.content.Differences(before.content) & part) changes += CString(name) + " ";
        for (size_t i = 0; i < now.others.size(); ++i)
            if (now.others[i] != before.others[i]) changes += CString(now.others[i].first) + " ";
        // Removes the space after the last word. In "picture tracks " the last other character is
        // at 13, so 14 characters stay. If nothing has changed, npos + 1 wraps around to 0 and the
        // result is empty.
        return changes.substr(0, changes.find_last_not_of(' ') + 1);
    }

    void Prepare()
    {
        const MenuCase& tested = GetParam();
        // Puts back `start` and not `original`, so that a test can change `start` once and have it
        // for all its commands.
        Project().Change([this](ProjectContent& content) { content = start; });
        if (tested.page) Window().TaskPane().ChoosePage(*tested.page);
        // The same position for each command, because captions, transitions and deleting are
        // expected to move it and others aren't.
        Project().SetPlayPosition(1600);
        // Selecting nothing first makes the next call a real change, even if the element is still
        // selected from the last command.
        Project().Select({});
        Project().Select(tested.selected);
        const CString clip = folder.path + "\\quarters.bmp";
        if (tested.page == PageNumber::Clipbox) Window().TaskPane().Clipbox().AddRecordings({clip});
        // The library is used with the keyboard. End followed by Home moves to the first row from
        // wherever the selection was. The clip is then added there, which also means that this
        // folder isn't empty when its removal is tried. Down goes on to the row below it for the
        // menu of the items.
        if (tested.page == PageNumber::MediaLibrary) {
            const MediaDropPayload payload{clip};
            SetFocus(*Find<TreeListCtrl>(Window().TaskPane()));
            for (const WORD key : {VK_END, VK_HOME}) PressKey(key);
            Project().NotifyViews(UWM_MEDIA_LIBRARY_CHANGED, 0, LPARAM(&payload)); // into the selected folder
            if (tested.menu == IDR_LIBRARY_ITEM_MENU) PressKey(VK_DOWN);
        }
        PumpMessages();
        // Throws away the messages that the preparation caused, so that they aren't taken for
        // those of the command.
        TakeMessages();
    }

    struct Item
    {
        int id;
        // Only names the item in failures and serves as the note of a marker. The command is found
        // by its id.
        CString text;
    };
    // Collects the items of all submenus too. A submenu has no id of its own, as GetMenuItemID
    // returns -1 for it, so it must be recognized first. Separators have no text and are left out.
    static void ListItems(HMENU menu, std::vector<Item>& items)
    {
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            wchar_t text[100] = {};
            GetMenuStringW(menu, UINT(i), text, 100, MF_BYPOSITION);
            if (const HMENU inner = GetSubMenu(menu, i))
                ListItems(inner, items);
            else if (text[0])
                items.push_back({int(GetMenuItemID(menu, i)), Narrow(text)});
        }
    }
    // The temporary `SkinMenu` exists until `ListItems` returns, and the items hold copies of its
    // texts. The tool bar has no menu, so its items come from the table of commands, without those
    // that have no picture.
    std::vector<Item> Items() const
    {
        std::vector<Item> items;
        if (GetParam().menu) {
            ListItems(SkinMenu(GetParam().menu), items);
        } else {
            for (const TimelineCommand& command : TimelineCommandTable())
                if (command.picture) items.push_back({command.id, Format("tool %d", command.id)});
        }
        return items;
    }

    // Returns null for a command that is in no result. DoesWhatItSays then expects that it isn't
    // possible and changes nothing.
    const Result* ResultOf(int command) const
    {
        for (const Result& result : GetParam().results)
            if (std::ranges::count(result.commands, command)) return &result;
        return nullptr;
    }

    // Returns whether the command is possible. Accepts the dialogs and questions that it opens.
    bool Run(int id)
    {
        // Set anew for each command, so that answers left over from the last one don't count. This
        // must happen before `Send`, because a command that opens a modal dialog only returns when
        // the dialog is closed.
        answers.assign(3, IDYES);
        AnswerDialogsAbove(Window());
        const bool isPossible = Send(id);
        StopAnswering();
        return isPossible;
    }
    // The timeline is asked and called directly for its own menus and the tool bar. The main menu
    // belongs to the window, and every other menu to the page that is shown.
    bool Send(int id)
    {
        const int menu = GetParam().menu;
        if (menu == 0 || menu == IDR_COMMON_EDIT || menu == IDR_TRACK_MAN) {
            if (!Timeline().IsPossible(id)) return false;
            Timeline().Run(id);
            return true;
        }
        // Finds the page by a point near the corner of the task pane, since hidden pages may lie
        // at the same place. `Prepare` must have chosen the page before.
        const HWND page = ChildWindowFromPointEx(Window().TaskPane(), {20, 20}, CWP_SKIPINVISIBLE);
        const CWnd& owner = menu == IDR_MAIN_MENU ? Window() : *CWnd::FromHandle(page);
        if (owner.HasCommand(id)) owner.Send(WM_COMMAND, WPARAM(id));
        return owner.HasCommand(id);
    }

    // What `Prepare` puts into the project. The base class is constructed first, so `original` can
    // be copied here.
    ProjectContent start = original;
    const TestFolder saved;
};

TEST_P(EveryCommand, DoesWhatItSays)
{
    for (const auto& [id, text] : Items()) {
        SCOPED_TRACE(text);
        // Null if the item isn't in the table, which is a valid case: such an item must be
        // disabled.
        const Result* const expected = ResultOf(id);
        // Compares the pointers, not the characters. This works because the tables use the
        // constant `elsewhere` itself. The same words written as a literal there might not be
        // recognized.
        if (expected && expected->changes == elsewhere) continue;
        Prepare();
        // Hides the member `before`, which `Now` still uses.
        const State before = Now();
        EXPECT_EQ(Run(id), expected != nullptr);
        EXPECT_EQ(Changes(before, Now()), expected ? expected->changes : "");
        EXPECT_TRUE(Reopened() == Project().Content()) << "the saved project is different";
    }
}

TEST_P(EveryCommand, LeavesLockedTracksUnchanged)
{
    if (GetParam().menu == IDR_TRACK_MAN || GetParam().menu == IDR_MAIN_MENU)
        return; // they change all tracks
    // Locks the tracks in `start`, so that every `Prepare` brings them back locked and the
    // comparison below begins from them.
    for (Track& track : start.sequence.tracks) track.locked = true;
    for (const auto& [id, text] : Items()) {
        // Whether a command is still possible isn't checked here, as a locked track may well
        // forbid it.
        if (!ResultOf(id) || ResultOf(id)->changes == elsewhere) continue;
        Prepare();
        Run(id);
        // Called only to wait for messages and imports. What it returns isn't needed.
        Now();
        const unsigned changed = Project().Content().Differences(start);
        // Clears the bit of the markers. If only they have changed, 0 is left and the command
        // passes.
        EXPECT_EQ(changed & ~PartMarkers, 0u) << text; // markers are on no track
    }
}

// The marks are on the first clip, and another element may have been selected since.
TEST_P(EveryCommand, OneUndoAlsoGivesBackTheSelectionAndItsMarks)
{
    for (const auto& [id, text] : Items()) {
        // Importing a file is left out here, like the commands with their own tests.
        if (!ResultOf(id) || ResultOf(id)->changes == elsewhere || id == ID_IMPORT_MEDIA) continue;
        SCOPED_TRACE(text);
        Prepare();
        Project().Change([&](ProjectContent& content) { content.markers[0].note = text; }); // a new step
        Project().Select({ElementKind::Item, 0, Lesson});
        // The marks must exist, or the comparison after Undo would prove nothing. A failure ends
        // the test for the remaining items too.
        ASSERT_TRUE(Timeline().commands.MoveMarkOut(2000));
        // Comes after the marks, so that they can belong to something other than the selection.
        // The menus without an element keep the clip selected.
        if (GetParam().selected) Project().Select(GetParam().selected);
        // All that Undo must give back is remembered here, after the marks and the selection are
        // set and before the command runs.
        const std::vector<ClipboxRecord> clips = Project().ClipBox();
        const uint64_t step = Project().LastStep();
        const int track = Project().CurrentTrackIndex();
        const Element selected = Project().Selection();
        const std::optional<TimeSpan> marked = Timeline().commands.SelectedPart();
        Run(id);
        do PumpMessages();
        while (Timeline().IsImporting());
        // Neither a new step nor other clips: there is nothing to undo, and Undo would take back
        // the marker's note instead.
        if (Project().LastStep() == step && Project().ClipBox() == clips) continue;
        Project().Undo();
        if (id == ID_SELECT_SHAPE) Project().Undo(); // The properties are a step of their own.
        EXPECT_TRUE(Project().LastStep() == step && Project().ClipBox() == clips);
        EXPECT_EQ(Project().CurrentTrackIndex(), track);
        EXPECT_EQ(Project().Selection(), selected);
        EXPECT_EQ(Timeline().commands.SelectedPart(), marked);
    }
}

// Clicks the buttons of the page or of the timeline. If a clip was added twice, a number that is blurred in
// one copy could be read in the other.
TEST_P(EveryCommand, ADoubleClickOnItsButtonDoesWhatOneClickDoes)
{
    // Returns the content after the click and by how much the number of clips has grown. The
    // difference is unsigned: removing one of two clips gives 1 - 2, the largest size_t. That does
    // no harm, as it is only compared with another one made in the same way.
    const auto after = [this](const ToolButton& button, auto click) {
        Prepare();
        const auto clips = Project().ClipBox().size();
        answers.assign(3, IDYES);
        AnswerDialogsAbove(Window());
        click(button, CPoint(8, 8));
        do PumpMessages();
        while (Timeline().IsImporting());
        StopAnswering();
        return std::pair(Project().Content(), Project().ClipBox().size() - clips);
    };
    // Chooses the page before it is looked up below.
    Prepare();
    const HWND page = ChildWindowFromPointEx(Window().TaskPane(), {20, 20}, CWP_SKIPINVISIBLE);
    for (const Result& result : GetParam().results) {
        // "file" is compared by its characters, because two equal literals needn't have the same
        // address. These commands leave the project as it is, so comparing contents would say
        // nothing about them.
        if (result.changes == elsewhere || result.changes == std::string_view("file")) continue;
        for (const int id : result.commands) {
            // Null if the control is of another class. Such a command is skipped, as are the
            // buttons with `stepsTwice`.
            const auto button = dynamic_cast<const ToolButton*>(
                CWnd::FromHandle(GetDlgItem(GetParam().menu ? page : HWND(Timeline()), id)));
            if (!button || button->stepsTwice || id == ID_IMPORT_MEDIA) continue; // a file is only added once
            const auto once = after(*button, [](HWND window, CPoint point) { Click(window, point); });
            // Both calls begin with `Prepare`, so the two results differ only if the second click
            // did something.
            EXPECT_TRUE(after(*button, DoubleClick) == once) << WindowText(*button);
        }
    }
}

// Returns consecutive numbers: Range(5, 3) gives 5, 6 and 7. The commands it stands for must
// therefore have consecutive ids.
std::vector<int> Range(int first, int count)
{
    std::vector<int> ids(count);
    std::iota(ids.begin(), ids.end(), first);
    return ids;
}

// What follows the pictures when a clip is added or removed.
constexpr char everything[] = "picture sound tracks effects markers callouts captions quizzes",
               everythingAndMarks[] = "picture sound tracks effects markers callouts captions quizzes marks",
               everythingAndPosition[] =
                   "picture sound tracks effects markers callouts captions quizzes position";

// An item that is added to a menu needs an entry here, or DoesWhatItSays expects it to be
// disabled. The words must be in the order of `Changes`. An element in the fourth place must exist
// in the lesson, since the commands of many menus work on the selection.
const MenuCase Menus[]{
    {"Clipbox",
     IDR_CLIP_MENU,
     PageNumber::Clipbox,
     {},
     {{"clipbox", {ID_IMPORT_MEDIA, ID_REMOVE_FROM_CLIPBOX}},
      {"library", {ID_ADD_TO_LIBRARY}},
      {everythingAndMarks, {ID_ADD_TO_TIMELINE}},
      {"", {ID_PROPERTIES}},
      {elsewhere, {ID_RECORD_SCREEN, ID_RECORD_AUDIO, ID_RECORD_WEBCAM, ID_PREVIEW}}}},
    {"LibraryFolder",
     IDR_LIBRARY_MENU,
     PageNumber::MediaLibrary,
     {},
     {{"library", {ID_NEW_LIBRARY_FOLDER, ID_RENAME_LIBRARY_FOLDER, ID_IMPORT_MEDIA, ID_IMPORT_LIBRARY}},
      {"file", {ID_EXPORT_LIBRARY}},
      {"", {ID_REMOVE_LIBRARY_FOLDER}}}}, // it isn't empty
    {"LibraryItem",
     IDR_LIBRARY_ITEM_MENU,
     PageNumber::MediaLibrary,
     {},
     {{"library", {ID_REMOVE_FROM_LIBRARY, ID_RENAME_LIBRARY_ITEM}},
      {"file", {ID_EXPORT_LIBRARY_ITEM}},
      {everythingAndMarks, {ID_ADD_TO_TIMELINE}},
      {"", {ID_PROPERTIES}},
      {elsewhere, {ID_PREVIEW}}}},
    {"Callouts",
     IDR_CALLOUT_MENU,
     PageNumber::Callouts,
     {ElementKind::Callout, 1},
     {{"picture callouts",
       {ID_ADD_CALLOUT, ID_DELETE_CALLOUT, ID_DELETE_ALL_CALLOUTS, ID_SELECT_SHAPE, ID_NO_BORDER,
        ID_BORDER_COLOR, ID_NO_FILLING, ID_COLOR_FILLING, ID_GRADIENT_FILLING, ID_IMAGE_FILLING,
        ID_CALLOUT_TRANSPARENCY, ID_FLIP_HORIZONTAL, ID_FLIP_VERTICAL, ID_CALLOUT_PROPERTIES}},
      {"picture callouts", Range(ID_BORDER_1PX, 16)}}},
    {"Captions",
     IDR_CAPTION_MENU,
     PageNumber::Captions,
     {ElementKind::Caption, 1},
     {{"picture captions",
       {ID_ADD_CAPTION, ID_EDIT_CAPTION, ID_DELETE_CAPTION, ID_DELETE_ALL_CAPTIONS, ID_REMOVE_START_TIME,
        ID_REMOVE_ALL_START_TIMES, ID_SET_START_TIME, ID_SET_CAPTION_DURATION, ID_IMPORT_CAPTIONS,
        ID_CAPTION_DISPLAY}},
      {"picture captions position", {ID_ADD_CAPTION_IN_ORDER}},
      {"captions", {ID_BATCH_SET_TIME}}, // by 10 ms
      {"file", {ID_EXPORT_CAPTIONS}}}},
    {"Effects",
     IDR_EFFECT_MENU,
     PageNumber::Effects,
     {ElementKind::EffectEntry, 0, 0},
     {{"picture effects", {ID_DELETE_EFFECT, ID_REMOVE_ALL_ZOOM}},
      {"effects", {ID_ADD_EFFECT, ID_PROPERTIES}}}}, // a new zoom shows everything until its frame is dragged
    {"Transitions",
     IDR_TRANSITION_MENU,
     PageNumber::Transitions,
     {ElementKind::Transition, 0, 0},
     {{"picture tracks position", {ID_SET_TRANSITION}},
      {"picture tracks", {ID_REMOVE_TRANSITION}},
      {"", {ID_PREVIEW_TRANSITION}}}},
    {"Cursors",
     IDR_CURSOR_MENU,
     PageNumber::CursorEffects,
     {ElementKind::CursorEffect, 0},
     {{"cursors", {ID_ADD_CURSOR_EFFECT}}, // looks like before until the user edits it
      {"picture cursors", {ID_DELETE_CURSOR_EFFECT, ID_DELETE_ALL_CURSOR_EFFECTS}},
      {elsewhere, {ID_EDIT_CURSOR_EFFECT, ID_CURSOR_EFFECT_PROPERTIES}}}},
    {"Markers",
     IDR_MARKER_MENU,
     PageNumber::Markers,
     {ElementKind::Marker, 0},
     {{"markers", {ID_ADD_MARKER_ROW, ID_DELETE_MARKER, ID_DELETE_ALL_MARKERS, ID_PROPERTIES}},
      {"tracks",
       {ID_SPLIT_TRACK_BY_SELECTED, ID_SPLIT_TRACK_BY_ALL, ID_SPLIT_ALL_BY_SELECTED, ID_SPLIT_ALL_BY_ALL}}}},
    {"Quizzes",
     IDR_QUIZ_MENU,
     PageNumber::Quiz,
     {ElementKind::QuizItem, 1},
     {{"quizzes",
       {ID_ADD_SURVEY, ID_ADD_QUIZ, ID_ADD_QUESTION, ID_EDIT_QUIZ_ENTRY, ID_DELETE_QUIZ_ENTRY,
        ID_DELETE_ALL_QUIZZES, ID_QUIZ_ENTRY_UP, ID_QUIZ_ENTRY_DOWN}}}},
    {"Clip",
     IDR_COMMON_EDIT,
     {},
     {ElementKind::Item, 0, 2},
     {{"", {ID_CLIP_CUT, ID_CLIP_COPY}}, // until the clip is pasted
      {"picture tracks marks", {ID_CLIP_PASTE, ID_CLIP_REMOVE}},
      {"tracks marks", {ID_CLIP_SPLIT}},
      {elsewhere, {ID_CLIP_EDIT}}}},
    {"Tracks",
     IDR_TRACK_MAN,
     {},
     {ElementKind::Item, 0, 2},
     {{"tracks marks", {ID_TRACK_ADD, ID_TRACK_UP, ID_TRACK_DOWN}},
      {"picture tracks marks", {ID_TRACK_DELETE}},
      {"tracks", {ID_TRACK_LOCK}}}},
    {"ToolBar",
     0,
     {},
     {ElementKind::Item, 0, 0},
     {{"", {IDC_TOOL_CUT, IDC_TOOL_COPY}},
      {everything, {IDC_TOOL_PASTE}},
      {everythingAndPosition, {IDC_TOOL_DELETE}}, // to the cut
      {"tracks marks", {IDC_TOOL_SPLIT}},
      {"marks", {IDC_TOOL_MARK_IN, IDC_TOOL_MARK_OUT}},
      {"markers page marks", {IDC_TOOL_ADD_MARKER}},
      {"zoom", {IDC_TOOL_ZOOM_OUT, IDC_TOOL_ZOOM_IN}},
      {elsewhere, {IDC_TOOL_UNDO, IDC_TOOL_REDO, IDC_TOOL_PROPERTIES}}}},
    {"Main",
     IDR_MAIN_MENU,
     PageNumber::Captions,
     {},
     {{"clipbox page", {ID_IMPORT_MEDIA}},
      {"picture tracks callouts", {ID_VIDEO_DIMENSION}}, // to the lesson's size, which is as wide
      {"page",
       {ID_VIEW_CLIPBOX, ID_VIEW_MEDIA_LIBRARY, ID_VIEW_CALLOUTS, ID_VIEW_ZOOM, ID_VIEW_CURSOR,
        ID_VIEW_TRANSITIONS, ID_VIEW_STORY_BOARD, ID_VIEW_QUIZ}},
      {"file",
       {ID_QUICK_RECORDING_OUTPUT, ID_QUICK_EXE_OUTPUT, ID_QUICK_SWF_OUTPUT, ID_EXPORT_AUDIO,
        ID_EXPORT_FRAME}},
      {"browser", {ID_HELP_FILE, ID_LEARNING, ID_SUPPORT, ID_UPDATE_CHECK, ID_WEB_HOME}},
      {elsewhere,
       {ID_NEW_PROJECT, ID_OPEN_PROJECT, ID_RECENT_PROJECTS, ID_SAVE_PROJECT, ID_SAVE_PROJECT_AS,
        ID_PROJECT_INFO, ID_COLOR_TEST, ID_LAB, ID_EXIT, ID_PRODUCE_AND_SHARE, ID_OPEN_PRODUCTION_FOLDER,
        ID_SHOW_WELCOME, ID_ABOUT_EDITOR}}}},
};

// Every test above runs once for each menu. The function names the runs after the menus instead of
// numbering them, so a failure tells which menu it was.
INSTANTIATE_TEST_SUITE_P(Menus, EveryCommand, testing::ValuesIn(Menus),
                         [](const testing::TestParamInfo<MenuCase>& info) {
                             return CString(info.param.name);
                         });

} // namespace
