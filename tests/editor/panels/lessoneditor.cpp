#include "tests/editor/panels/lessoneditor.h"

#include <commctrl.h>

#include "editor/app/resource.h"
#include "editor/dialogs/properties/pickcolordialog.h"
#include "editor/project/mediaimport.h"
#include "editor/render/sound/soundmixer.h"
#include "recfile/recordingwriter.h"
#include "skin/controls/colorpickerbutton.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

// A recording whose mouse moves and clicks, with sound.
static void WriteRecordingWithClicks(const CString& path)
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

LessonEditor::LessonEditor()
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
                             .rect = {5, 5, 25, 30}},
                            {.startMs = RecordMs,
                             .durationMs = 5000,
                             .name = "Photo",
                             .shapeKey = libraries.calloutShapes[0].key,
                             .style = {.noBorder = 1},
                             .imagePath = folder.path + "\\quarters.bmp",
                             .rect = {70, 5, 25, 30}}};
        content.cursorEffects = {{.startMs = 0,
                                  .decoration{1, RGB(255, 0, 0)},
                                  .leftClick{1, RGB(0, 255, 0)},
                                  .rightClick{2, RGB(0, 0, 255)}}};
        content.markers = {{RecordMs, "Start", "Say hello"}};
        content.quizItems = {
            {.startMs = 3000, .name = "Check", .questions{{.text = "Why?", .answers{{"So"}}}}},
            {.startMs = 4000, .name = "Again"},
            {.startMs = 5000, .name = "Last"}};
    });
    original = Project().Content();
    before = OutcomeOf(original);
    current = this;
}

LessonEditor::~LessonEditor()
{
    StopAnswering();
}

std::vector<uint32_t> LessonEditor::PictureAt(const std::shared_ptr<const ProjectContent>& content,
                                              int64_t ms)
{
    const SharedImage still = MakeStillFrame({content, ms, {320, 180}}, libraries, reader, true);
    std::vector<uint32_t> pixels;
    for (int y = 0; y < still->Height(); ++y)
        for (int x = 0; x < still->Width(); ++x) pixels.push_back(still->At(x, y));
    return pixels;
}

Outcome LessonEditor::OutcomeOf(const ProjectContent& content)
{
    Outcome outcome;
    const auto shared = std::make_shared<const ProjectContent>(content);
    for (int64_t ms = 100; ms < LessonMs; ms += 700) outcome.pictures.push_back(PictureAt(shared, ms));
    const RenderItems items = PrepareRenderItems(content, 0);
    outcome.sound = SoundMixer(items, 0, {1, 16, 8000}, faults).MixUntil(LessonMs);
    for (const MarkerItem& marker : content.markers)
        outcome.texts.push_back(Format("%d ", int(marker.startMs)) + marker.name + marker.note);
    outcome.texts.push_back(StoreQuizItems(content.quizItems));
    for (const CalloutItem& callout : content.callouts) outcome.texts.push_back(callout.name);
    for (const Track& track : content.sequence.tracks)
        for (const EffectEntry& effect : track.effectSet.entries) outcome.texts.push_back(effect.label);
    return outcome;
}

void LessonEditor::AnswerDialogsAbove(HWND window)
{
    above = window;
    answered = nullptr;
    answering = SetTimer(nullptr, answering, 30, [](HWND, UINT, UINT_PTR, DWORD) { current->Answer(); });
}

void LessonEditor::Use(HWND control, HWND dialog)
{
    AnswerDialogsAbove(dialog);
    SetFocus(control);
    if (IsClass(control, L"Edit")) {
        const CString text = WindowText(control);
        const int number = std::atoi(text.c_str());
        SendMessageW(control, EM_SETSEL, 0, -1);
        TypeText(!std::isdigit(text[0]) ? picture : std::to_string(number > 40 ? number / 2 : number + 7));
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
    StopAnswering();
}

// Takes another value in a dialog that a control has opened, and accepts it.
void LessonEditor::Answer()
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
        const bool isNumber = std::isdigit(WindowText(GetFocus())[0]);
        PostMessageW(GetFocus(), WM_CHAR, isNumber ? '7' : 'x', 0);
    }
    PostMessageW(dialog, WM_COMMAND, GetDlgItem(dialog, IDC_MESSAGE_FIRST) ? IDC_MESSAGE_FIRST : IDOK, 0);
}
