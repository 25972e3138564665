// Uses every control of the dialogs for items of the film once, with the keyboard, in a project with several
// tracks. Each must change a picture, the sound, or a text that the film's player or the editor's lists show.
// Undo must remove the change, and the saved project must contain it.
#include <commctrl.h>
#include <functional>

#include "editor/dialogs/audio/resource.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/dialogs/clip/resource.h"
#include "editor/dialogs/cursors/resource.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/dialogs/transitions/resource.h"
#include "editor/panels/callouts/resource.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/resource.h"
#include "editor/panels/transitions/resource.h"
#include "editor/project/mediaimport.h"
#include "editor/render/sound/soundmixer.h"
#include "editor/timeline/resource.h"
#include "editor/timeline/timelinewindow.h"
#include "recfile/recordingwriter.h"
#include "skin/controls/colorpickerbutton.h"
#include "tests/editor/panels/filmeditor.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

namespace {

constexpr int64_t FilmMs = 8000, RecordMs = 500;

// A recording whose mouse moves and clicks, with sound.
void WriteRecordingWithClicks(const CString& path)
{
    constexpr int width = 320, height = 240, rate = 10, seconds = 4;
    RecordingWriter writer;
    writer.programFolder = Places().programFolder;
    ASSERT_TRUE(writer.Open(RecordingParams(path, width, height, rate)));
    const int8_t shape = int8_t(writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW)));
    for (int frame = 0; frame < seconds * rate; ++frame) {
        CursorState cursor{.shape = shape, .x = 100 + 2 * frame, .y = 100};
        cursor.click = frame % 10 < 5 ? CursorState::NoClick
                       : frame < 20   ? CursorState::LeftClick
                                      : CursorState::RightClick;
        ASSERT_TRUE(writer.AddFrame(TestClipPicture(frame, width, height).data(), width * 4, cursor));
    }
    const std::vector<int16_t> sound = TestClipSound(44100, 2, seconds * 1000);
    ASSERT_TRUE(writer.BeginAudio(44100, 2, PcmSound) && writer.WriteAudio(sound.data(), sound.size() * 2) &&
                writer.Close());
}

// What a viewer sees and hears.
struct Outcome
{
    std::vector<std::vector<uint32_t>> pictures;
    std::vector<int16_t> sound;
    std::vector<CString> texts;
    bool operator==(const Outcome&) const = default;
};

struct DialogCase
{
    const char* name;
    Element element; // is selected before the command
    int command;
    std::optional<PageNumber> page;      // without one, the timeline gets the command
    std::vector<int> withoutResult = {}; // controls that only help to use the dialog
};

class EveryControl : public FilmEditor, public testing::WithParamInterface<DialogCase>
{
protected:
    enum TrackIndex
    {
        Lesson,
        Voice,
        Overlay
    };

    EveryControl()
    {
        const CString recording = folder.path + "\\lesson.wqn";
        WriteRecordingWithClicks(recording);
        const std::vector<TimelineItem> lesson = BuildItemsFromMedia(recording);
        EXPECT_EQ(lesson.size(), 2u);
        Project().Change([&](ProjectContent& content) {
            TimelineItem quarters = content.sequence.tracks[0].items[0], overlay = quarters;
            const VideoStreamInfo format = content.sequence.videoFormat;
            using enum TrackType;
            content.sequence = Sequence::WithTracks({Video, Audio, Video, Text, Callout, Cursor, Survey});
            content.sequence.videoFormat = format;
            std::vector<Track>& tracks = content.sequence.tracks;
            quarters.startMs = quarters.lengthMs = 4000;
            tracks[Lesson].items = {lesson[0], quarters};
            // Around a film that fills the frame, no shadow and no border would be visible.
            tracks[Lesson].items[0].pictureProps.placement = {10, 10, 80, 80};
            tracks[Lesson].items[0].pictureSettings = {
                .mask{libraries.masks.entries[1].key},
                .keyLevel = 10,
                .shadow{.distance = 8, .color = 0xFFFFFF},
                .border{.distance = 5, .color = 0x00FFFF, .secondColor = 0xFF0000}};
            tracks[Lesson].items[0].itemTransition = {libraries.transitions[1].key, 1, 2000};
            tracks[Voice].items = {lesson[1]};
            overlay.startMs = 1000;
            overlay.lengthMs = 6000;
            overlay.pictureProps.placement = {60, 60, 35, 35};
            tracks[Overlay].items = {overlay};
            content.InsertEffectEntry(Lesson, {.startMs = RecordMs,
                                               .durationMs = 5000,
                                               .label = "Closer",
                                               .rect = {20, 20, 60, 60},
                                               .effectId = EffectId::Zoom,
                                               .effectName = libraries.effects.TypeKeyOf(EffectId::Zoom),
                                               .params = DefaultEffectParams(EffectId::Zoom)});
            content.captions = {{100, 300, {.text = "Hello"}}, {RecordMs, 5000, {.text = "Look"}}};
            content.callouts = {{.startMs = RecordMs,
                                 .durationMs = 5000,
                                 .name = "Hint",
                                 .shapeKey = libraries.calloutShapes[0].key,
                                 .text = "Here",
                                 .font = {{.height = -20}, "Arial"},
                                 .style = {.borderWidth = 3, .fillColor = 0x00FF00},
                                 .rect = {5, 5, 25, 30}}};
            content.cursorEffects = {{.startMs = 0,
                                      .decoration{1, RGB(255, 0, 0)},
                                      .leftClick{1, RGB(0, 255, 0)},
                                      .rightClick{2, RGB(0, 0, 255)}}};
            content.markers = {{RecordMs, "Start", "Say hello"}};
            content.quizItems = {
                {.startMs = 3000, .name = "Check", .questions{{.text = "Why?", .answers{{"So"}}}}}};
        });
        original = Project().Content();
        before = Film(original);
        current = this;
    }
    ~EveryControl() override { KillTimer(nullptr, answering); }

    Outcome Film(const ProjectContent& content)
    {
        Outcome film;
        const auto shared = std::make_shared<const ProjectContent>(content);
        for (int64_t ms = 100; ms < FilmMs; ms += 700) {
            const SharedImage still = MakeStillFrame({shared, ms, {320, 180}}, libraries, reader, true);
            std::vector<uint32_t>& picture = film.pictures.emplace_back();
            for (int y = 0; y < still->Height(); ++y)
                for (int x = 0; x < still->Width(); ++x) picture.push_back(still->At(x, y));
        }
        const RenderItems items = PrepareRenderItems(content, 0);
        film.sound = SoundMixer(items, 0, {1, 16, 8000}, faults).MixUntil(FilmMs);
        for (const MarkerItem& marker : content.markers)
            film.texts.push_back(Format("%d ", int(marker.startMs)) + marker.name + marker.note);
        film.texts.push_back(StoreQuizItems(content.quizItems));
        for (const CalloutItem& callout : content.callouts) film.texts.push_back(callout.name);
        for (const Track& track : content.sequence.tracks)
            for (const EffectEntry& effect : track.effectSet.entries) film.texts.push_back(effect.label);
        return film;
    }

    // Opens the dialog, calls the function and presses OK.
    void InDialog(const std::function<void(CWnd&)>& user)
    {
        const DialogCase& tested = GetParam();
        if (tested.page) Window().TaskPane().ChoosePage(*tested.page);
        Project().Select({});
        Project().Select(tested.element);
        WhenDialogOpens([&](CWnd& dialog) {
            tabs = nullptr;
            for (HWND child = GetTopWindow(dialog); child; child = GetWindow(child, GW_HWNDNEXT))
                if (IsClass(child, WC_TABCONTROLW)) tabs = child;
            user(dialog);
            for (const int id : {IDOK, IDC_AUDIO_ITEM_OK})
                if (dialog.Item(id)) dialog.Send(WM_COMMAND, id);
            if (const CString refusal = TakeMessages(); !refusal.empty()) {
                ADD_FAILURE() << refusal;
                dialog.Send(WM_COMMAND, IDCANCEL);
            }
        });
        if (tested.page)
            PageCommand(tested.command);
        else
            Find<TimelineWindow>(Window())->Send(WM_COMMAND, WPARAM(tested.command));
    }

    // Returns what Tab or an arrow key reaches, except OK, Cancel and the tabs. What is already chosen can't
    // be changed by choosing it.
    static std::vector<HWND> ControlsOf(HWND dialog, bool sideTabs = false)
    {
        std::vector<HWND> controls;
        const auto add = [](HWND control, LPARAM list) -> BOOL {
            if (IsWindowVisible(control) && IsWindowEnabled(control))
                reinterpret_cast<std::vector<HWND>*>(list)->push_back(control);
            return TRUE;
        };
        EnumChildWindows(dialog, add, LPARAM(&controls));
        std::erase_if(controls, [=](HWND control) {
            const LONG_PTR style = GetWindowLongPtrW(control, GWL_STYLE);
            const int id = GetDlgCtrlID(control);
            const bool isRadio = SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON;
            if (id >= IDC_PIP_SIDE_TAB && id < IDC_PIP_SIDE_TAB + 4) return !sideTabs;
            if (isRadio && SendMessageW(control, BM_GETCHECK, 0, 0) == BST_CHECKED) return true;
            return sideTabs || !(isRadio || style & WS_TABSTOP) || IsClass(control, WC_TABCONTROLW) ||
                   id == IDOK || id == IDCANCEL || id == IDC_AUDIO_ITEM_OK || id == IDC_AUDIO_ITEM_CANCEL;
        });
        return controls;
    }

    void Use(HWND control, HWND dialog)
    {
        above = dialog;
        answered = nullptr;
        answering = SetTimer(nullptr, answering, 30, [](HWND, UINT, UINT_PTR, DWORD) { current->Answer(); });
        SetFocus(control);
        if (IsClass(control, L"Edit")) {
            const CString text = WindowText(control);
            const int number = std::atoi(text.c_str());
            SendMessageW(control, EM_SETSEL, 0, -1);
            TypeText(!std::isdigit(text[0]) ? picture
                                            : std::to_string(number > 40 ? number / 2 : number + 7));
        } else if (IsClass(control, L"ComboBox")) {
            const LRESULT last = SendMessageW(control, CB_GETCOUNT, 0, 0) - 1;
            PressKey(SendMessageW(control, CB_GETCURSEL, 0, 0) == last ? VK_UP : VK_DOWN);
        } else if (IsClass(control, TRACKBAR_CLASSW)) {
            const LRESULT position = SendMessageW(control, TBM_GETPOS, 0, 0);
            PressKey(VK_NEXT);
            if (SendMessageW(control, TBM_GETPOS, 0, 0) == position) PressKey(VK_PRIOR);
        } else if (IsClass(control, L"Button")) {
            PressKey(VK_SPACE);
            if (dynamic_cast<ColorPickerButton*>(CWnd::FromHandle(control)))
                for (const WORD key : {VK_RIGHT, VK_RETURN}) PressKey(key);
        } else if (IsClass(control, L"#32770")) { // a canvas
            PressKey(VK_LEFT, VK_SHIFT);
        } else {
            PressKey(VK_END);
        }
        KillTimer(nullptr, answering);
    }

    // Takes another value in a dialog that a control has opened, and accepts it.
    void Answer()
    {
        const HWND dialog = GetLastActivePopup(Window());
        if (dialog == above || dialog == answered || !IsWindowVisible(dialog)) return;
        answered = dialog;
        constexpr int red = 706, green = 707, blue = 708, fontSize = 0x472; // of Windows' dialogs
        if (GetDlgItem(dialog, red)) {
            for (const int id : {red, green, blue}) SetDlgItemInt(dialog, id, UINT(id - 600), FALSE);
        } else if (const HWND sizes = GetDlgItem(dialog, fontSize)) {
            SendMessageW(sizes, CB_SETCURSEL, 0, 0);
            SendMessageW(dialog, WM_COMMAND, MAKEWPARAM(fontSize, CBN_SELCHANGE), LPARAM(sizes));
        } else if (const auto picker = dynamic_cast<PickColorDialog*>(CWnd::FromHandle(dialog))) {
            const CPoint place = PercentPoint(picker->PictureRect(), 75, 75);
            PostMessageW(dialog, WM_LBUTTONDOWN, 0, MAKELPARAM(place.x, place.y));
        } else {
            PostMessageW(GetFocus(), WM_KEYDOWN, VK_RIGHT, 0);
            PostMessageW(GetFocus(), WM_CHAR, 'x', 0);
        }
        PostMessageW(dialog, WM_COMMAND, IDOK, 0);
    }

    static inline EveryControl* current = nullptr;
    const CString picture = folder.path + "\\yellow.bmp"; // the text to type, which can also be a file
    UINT_PTR answering = 0;
    HWND tabs = nullptr, above = nullptr, answered = nullptr;
    SourceFaults faults;
    LayerReader reader{faults};
    ProjectContent original;
    Outcome before;
};

TEST_P(EveryControl, ChangesTheFilmUntilUndo)
{
    struct Page
    {
        int tab, sideTab;
    };
    std::vector<Page> pages{{0, 0}};
    for (size_t page = 0; page < pages.size(); ++page) {
        size_t controlCount = 1;
        for (size_t index = 0; index < controlCount; ++index) {
            const auto [tab, sideTab] = pages[page];
            int id = 0;
            CString name;
            chosenFiles = {picture};
            InDialog([&](CWnd& dialog) {
                if (tabs) SetFocus(tabs);
                for (int i = 0; i < tab; ++i) PressKey(VK_RIGHT);
                if (index == 0 && sideTab == 0) {
                    const int sideTabCount = int(ControlsOf(dialog, true).size());
                    for (int i = 1; i < sideTabCount; ++i) pages.push_back({tab, i});
                    if (tabs && tab == 0)
                        for (int i = 1; i < SendMessageW(tabs, TCM_GETITEMCOUNT, 0, 0); ++i)
                            pages.push_back({i, 0});
                }
                if (sideTab > 0) {
                    SetFocus(ControlsOf(dialog, true).at(sideTab));
                    PressKey(VK_SPACE);
                }
                const std::vector<HWND> controls = ControlsOf(dialog);
                controlCount = controls.size();
                if (index >= controlCount) return;
                id = GetDlgCtrlID(controls[index]);
                name = Format("control %d \"%s\" on page %d.%d", id, WindowText(controls[index]).c_str(), tab,
                              sideTab);
                Use(controls[index], dialog);
            });
            if (name.empty()) continue;
            SCOPED_TRACE(name);
            const Outcome changed = Film(Project().Content());
            EXPECT_EQ(changed != before, !std::ranges::count(GetParam().withoutResult, id));
            if (changed == before) {
                // A change may be too small to be visible.
                Project().Change([this](ProjectContent& content) { content = original; });
                continue;
            }
            EXPECT_TRUE(Film(Reopened()) == changed) << "the saved project is different";
            Project().Undo();
            ASSERT_TRUE(Project().Content() == original) << "Undo doesn't revert it";
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    Dialogs, EveryControl,
    testing::Values(
        DialogCase{"Callout", {ElementKind::Callout, 0}, ID_CALLOUT_PROPERTIES, PageNumber::Callouts},
        DialogCase{"CalloutGradient", {ElementKind::Callout, 0}, ID_GRADIENT_FILLING, PageNumber::Callouts},
        DialogCase{
            "CalloutTransparency", {ElementKind::Callout, 0}, ID_CALLOUT_TRANSPARENCY, PageNumber::Callouts},
        DialogCase{"Caption", {ElementKind::Caption, 1}, ID_EDIT_CAPTION, PageNumber::Captions},
        DialogCase{
            "CaptionDuration", {ElementKind::Caption, 1}, ID_SET_CAPTION_DURATION, PageNumber::Captions},
        DialogCase{
            "CaptionTimes",
            {ElementKind::Caption, 1},
            ID_BATCH_SET_TIME,
            PageNumber::Captions,
            // They only say what the duration and the times are for.
            {IDC_TIMING_START_CAPTION, IDC_TIMING_END_CAPTION, IDC_TIMING_INCREASE, IDC_TIMING_DECREASE}},
        DialogCase{"Effect",
                   {ElementKind::EffectEntry, 0, 0},
                   ID_PROPERTIES,
                   PageNumber::Effects,
                   {IDC_EFFECT_KEEP_ASPECT}},
        DialogCase{"Cursor",
                   {ElementKind::CursorEffect, 0},
                   ID_EDIT_CURSOR_EFFECT,
                   PageNumber::CursorEffects,
                   // It needs a picture that was imported before.
                   {IDC_IMPORTED_CURSOR}},
        DialogCase{"Marker", {ElementKind::Marker, 0}, ID_PROPERTIES, PageNumber::Markers},
        DialogCase{"Quiz", {ElementKind::QuizItem, 0}, ID_EDIT_QUIZ_ENTRY, PageNumber::Quiz},
        DialogCase{"Transition",
                   {ElementKind::Transition, 0, 0},
                   ID_SET_TRANSITION,
                   PageNumber::Transitions,
                   {IDC_TRANSITION_PREVIEW}},
        DialogCase{"Film", {ElementKind::Item, 0, 0}, IDC_TOOL_PROPERTIES, {}},
        DialogCase{"Sound", {ElementKind::Item, 0, 1}, IDC_TOOL_PROPERTIES, {}}),
    [](const testing::TestParamInfo<DialogCase>& info) { return CString(info.param.name); });

} // namespace
