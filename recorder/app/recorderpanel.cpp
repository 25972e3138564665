/*
 * Shows the recorder's settings and state in a small window and turns clicks there into changed
 * settings or commands. Changes in the lists and check boxes go straight into the shared settings
 * and are saved, while the buttons only post commands to the commander window, which decides
 * whether to carry them out. ShowState brings the state, the state line and the time from outside,
 * and ShowSettings copies the settings into the controls. Both lead to ShowButtons, because what
 * is enabled depends on the state and on the capture mode together. OnPaint draws the texts that
 * ShowState has stored in the items.
 */
#include "recorder/app/recorderpanel.h"

#include "audio/camera/webcamrecorder.h"
#include "common/text/time.h"
#include "framework/resources.h"
#include "framework/typednumber.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "recorder/settings/settingspagebase.h"
#include "recorder/settings/webcamchoice.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

// In the order of the list in the panel. The list only contains the last one if the settings have it.
constexpr OutputFormat Formats[] = {OutputFormat::Wqz,     OutputFormat::Exe, OutputFormat::Avi,
                                    OutputFormat::Wmv,     OutputFormat::Mp4, OutputFormat::Flv,
                                    OutputFormat::ThreeGp, OutputFormat::Swf};

// The constructor registers these buttons and PassOn looks them up here, so a new button only
// needs a new pair.
constexpr std::pair<int, int> Commands[] = {
    {IDC_RECORD, ID_START_STOP}, {IDC_PAUSE, ID_PAUSE_CONTINUE},  {IDC_DRAW, ID_DRAW},
    {IDC_SET_AREA, ID_SET_AREA}, {IDC_RECORDINGS, ID_RECORDINGS}, {IDC_SETTINGS, ID_PARAMETER_SETTINGS}};

constexpr Gradient RecordFace{RGB(222, 70, 60), RGB(172, 38, 34)},
    HotRecordFace{RGB(238, 88, 76), RGB(192, 48, 42)};
constexpr COLORREF RecordingLamp = RGB(255, 72, 60), PausedLamp = RGB(255, 190, 60);
constexpr int ScreenMargin = 16;

} // namespace

RecorderPanel::RecorderPanel(RecorderSettings& settings, const CWnd& commander)
    : SkinDialog(IDD_RECORDER_PANEL), settings(settings), commander(commander),
      recordIcon(LoadImageFromResource(IDB_RECORD)), stopIcon(LoadImageFromResource(IDB_STOP)),
      pauseIcon(LoadImageFromResource(IDB_PAUSE)), continueIcon(LoadImageFromResource(IDB_CONTINUE))
{
    showTitle = showBottomBand = false;
    recordButton.SetGradient(RecordFace, HotRecordFace);
    Control(IDC_RECORD, recordButton);
    Control(IDC_PAUSE, pauseButton);
    Control(IDC_CAPTURE_MODE, modes);
    Control(IDC_OUTPUT_FORMAT, formats);
    Control(IDC_PANEL_RATE, rates);
    for (const auto& [button, command] : Commands) OnCommandRange(button, button, &RecorderPanel::PassOn);
    OnControl(IDC_CAPTURE_MODE, CBN_SELCHANGE, &RecorderPanel::TakeMode);
    OnControl(IDC_CAPTURE_MODE, CBN_DROPDOWN, &RecorderPanel::NoteMode);
    OnControl(IDC_CAPTURE_MODE, CBN_CLOSEUP, &RecorderPanel::TakeListedMode);
    OnControl(IDC_OUTPUT_FORMAT, CBN_SELCHANGE, &RecorderPanel::TakeFormat);
    OnControl(IDC_PANEL_RATE, CBN_SELCHANGE, &RecorderPanel::TakeListedRate);
    // A typed rate causes no selection change, so it is taken when the field loses the focus. The
    // main dialog also calls TakeRate before it starts, because a hot key leaves the focus where
    // it is.
    OnControl(IDC_PANEL_RATE, CBN_KILLFOCUS, &RecorderPanel::TakeRate);
    OnCommand(IDC_PANEL_SOUND, &RecorderPanel::TakeSound);
    OnCommand(IDC_PANEL_WEBCAM, &RecorderPanel::TakeWebcam);
}

bool RecorderPanel::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    CRect workArea;
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &workArea, 0);
    const CSize size = WindowRect().Size();
    const int margin = Scale(ScreenMargin);
    // Bottom right corner of the work area, which excludes the taskbar. With a work area of 1920 x
    // 1040, a panel of 400 x 120 and a margin of 16, the top left corner is at 1504, 904.
    Move(CRect(workArea.BottomRight() - CPoint(size.cx + margin, size.cy + margin), size));
    ShowSettings();
    return true;
}

// The panel can stay open and active while the user types something for the recorded program. So during a
// recording, keys only press its buttons after Tab was pressed.
bool RecorderPanel::PreTranslateMessage(MSG& message)
{
    // Returning true swallows the key. Tab itself gets through, since the flag is set before it is
    // tested.
    if (message.message != WM_KEYDOWN || !IsUnderWay(state)) return false;
    if (message.wParam == VK_TAB) isUsedWithKeys = true;
    return !isUsedWithKeys;
}

void RecorderPanel::Open()
{
    ShowWindow(*this, SW_SHOWNORMAL);
    StayOnScreen();
    // If a dialog of the panel is open, that dialog comes to the front instead of the disabled
    // panel.
    SetForegroundWindow(GetLastActivePopup(*this));
}

void RecorderPanel::ShowSettings()
{
    modes.Select(settings.captureMode);
    const int format = int(std::ranges::find(Formats, settings.FormatInUse()) - Formats);
    // Swf has index 7. While the list holds only the seven entries before it, the index equals the
    // count and the entry is added; after that the count is 8, so it isn't added twice.
    if (format == formats.Count()) formats.Add("SWF");
    formats.Select(format);
    rates.SetText(Format("%.4g", settings.captureMode == CaptureWebcam
                                     ? CameraFormatOf(WebcamParamsOf(settings)).frameRate
                                     : settings.frameRate));
    CheckDlgButton(*this, IDC_PANEL_SOUND, settings.recordSound);
    CheckDlgButton(*this, IDC_PANEL_WEBCAM, settings.recordWebcam);
    ShowButtons();
}

void RecorderPanel::ShowState(RecorderState newState, const CString& line, int64_t milliseconds)
{
    // Whole seconds keep the text the same between most calls: 61900 ms gives 61000. The panel is
    // then repainted when the second changes, not at every call.
    const int seconds = int(milliseconds / 1000);
    const CString time = FormatClock(seconds * 1000ll);
    // The new state must be stored before ShowButtons, which reads it.
    const bool isNew = std::exchange(state, newState) != newState;
    if (!IsUnderWay(state)) isUsedWithKeys = false;
    if (isNew) ShowButtons();
    // The comparison needs the old texts, so it comes before they are replaced. A pause repaints
    // at every call, because the blinking depends on the clock and not on a changed text.
    if (isNew || state == RecorderState::Paused || time != ItemText(IDC_RECORDED_TIME) ||
        line != ItemText(IDC_STATE_LINE))
        Invalidate();
    SetItemText(IDC_RECORDED_TIME, time);
    SetItemText(IDC_STATE_LINE, line);
}

bool RecorderPanel::HasRoomFor(const CString& line) const
{
    const CClientDC dc(*this);
    // A new device context has the system font, which would give a wrong width.
    const SelectGuard font(dc, GetFont());
    return dc.TextSize(line).cx <= ItemRect(*this, IDC_STATE_LINE).Width();
}

void RecorderPanel::ShowButtons()
{
    const bool isIdle = state == RecorderState::Idle, isPaused = state == RecorderState::Paused;
    const auto show = [](FlatButton& button, int text, const ImagePtr& icon, bool enabled) {
        // The button gets a plain pointer, so the panel must keep its icons as long as the button
        // may paint them.
        button.iconImage = icon.get();
        button.SetText(LoadText(text));
        button.Enable(enabled);
        button.Redraw();
    };
    // One button starts and stops. In a state that is neither idle nor under way, both this one
    // and the pause button are disabled.
    show(recordButton, IsUnderWay(state) ? IDS_STOP : IDS_RECORD, IsUnderWay(state) ? stopIcon : recordIcon,
         isIdle || IsUnderWay(state));
    show(pauseButton, isPaused ? IDS_CONTINUE : IDS_PAUSE, isPaused ? continueIcon : pauseIcon,
         IsUnderWay(state));
    for (const int id : {IDC_CAPTURE_MODE, IDC_PANEL_SOUND, IDC_RECORDINGS, IDC_SETTINGS})
        EnableWindow(Item(id), isIdle);
    EnableWindow(Item(IDC_DRAW), IsUnderWay(state) && settings.captureMode != CaptureWebcam);
    for (const int id : {IDC_OUTPUT_FORMAT, IDC_PANEL_RATE, IDC_PANEL_WEBCAM})
        EnableWindow(Item(id), isIdle && settings.captureMode != CaptureWebcam);
    EnableWindow(Item(IDC_SET_AREA), isIdle && settings.captureMode != CaptureFullScreen);
    // A button loses the focus when it is disabled for a moment.
    if (GetForegroundWindow() == *this && !IsChild(*this, GetFocus())) SetFocus(recordButton);
}

void RecorderPanel::PassOn(int buttonId)
{
    // Posted, so the click is finished before the command opens dialogs or waits. The state may
    // change in between, and the main dialog checks again whether the command is possible.
    for (const auto& [button, command] : Commands)
        if (button == buttonId) PostMessageW(commander, WM_COMMAND, command, 0);
}

void RecorderPanel::OnCancel()
{
    // The panel doesn't close itself: during a recording, the main dialog first asks whether to
    // stop and save.
    PostMessageW(commander, WM_COMMAND, ID_EXIT, 0);
}

void RecorderPanel::TakeMode()
{
    settings.captureMode = modes.Selected();
    std::ignore = settings.SaveRecordDest();
    // The mode also decides which rate is shown and which controls are enabled.
    ShowSettings();
}

// If the user selects a range, a window or a webcam in the open list, asks which one. The arrow keys don't
// ask, because they only pass these entries. Windows closes the list before it changes the selection.
void RecorderPanel::TakeListedMode()
{
    Post([this] {
        TakeMode();
        if (settings.captureMode != modeBefore && settings.captureMode != CaptureFullScreen)
            PassOn(IDC_SET_AREA);
    });
}

void RecorderPanel::TakeFormat()
{
    // The position in the list is used as the index, so both must keep the same order.
    settings.outputFormat = Formats[formats.Selected()];
    std::ignore = settings.SaveBaseSettings();
}

void RecorderPanel::TakeListedRate()
{
    // At this moment the edit field still contains the old text, so the chosen entry is read from
    // the list.
    TakeRateText(rates.EntryText(rates.Selected()));
}

void RecorderPanel::TakeRate()
{
    if (settings.captureMode == CaptureWebcam) return; // It shows the rate of the webcam.
    TakeRateText(rates.GetText());
    // Shows the rate that is really in use, which may differ from what was typed.
    rates.SetText(Format("%.4g", settings.frameRate));
}

void RecorderPanel::TakeRateText(const CString& text)
{
    // Without a number, strtof returns 0, so the settings are repaired before the rate is
    // compared. Nothing is saved if the old rate results.
    const float before = std::exchange(settings.frameRate, std::strtof(PlainNumber(text).c_str(), nullptr));
    settings.RepairSettings();
    if (settings.frameRate != before) std::ignore = settings.SaveBaseSettings();
}

void RecorderPanel::TakeSound()
{
    settings.recordSound = IsDlgButtonChecked(*this, IDC_PANEL_SOUND);
    std::ignore = settings.SaveBaseSettings();
}

void RecorderPanel::TakeWebcam()
{
    settings.recordWebcam = IsDlgButtonChecked(*this, IDC_PANEL_WEBCAM);
    std::ignore = settings.SaveRecordDest();
}

void RecorderPanel::OnPaint(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    PaintFrame(dc);
    CRect line = ItemRect(*this, IDC_STATE_LINE);
    // Extended to the bottom of the caption, so that the line is centred in the space of the
    // missing title.
    line.bottom = CaptionRect().bottom;
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.titleColor);
    dc.DrawText(ItemText(IDC_STATE_LINE), line, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);

    // Halfway between the rate and the record button: with edges at 300 and 320, the line is at
    // 310.
    const int divide = (rates.RectInParent().right + recordButton.RectInParent().left) / 2;
    dc.FillSolidRect(
        CRect(divide, line.bottom + Scale(10), divide + Scale(1), recordButton.RectInParent().bottom),
        look.bandLineColor);
    PaintTime(dc);
}

// Also paints a lamp before the time. Both blink during a pause.
void RecorderPanel::PaintTime(const CDC& dc) const
{
    const SkinLook& look = SkinHost::Get().Look();
    // During a pause, light and dark take turns every half second: 1200 ms gives 2, which is
    // light, and 1700 ms gives 3, which is dark. Outside a recording it stays dark.
    const bool isDimmed =
        state == RecorderState::Paused ? GetTickCount() / 500 % 2 : state != RecorderState::Recording;
    CRect place = ItemRect(*this, IDC_RECORDED_TIME);
    const int size = Scale(12);
    const CRect lamp(CPoint(place.left + Scale(2), place.Center().y - size / 2 + Scale(1)),
                     CSize(size, size));
    const COLORREF light = isDimmed                         ? look.fieldColor
                           : state == RecorderState::Paused ? PausedLamp
                                                            : RecordingLamp;
    SmoothGraphics(dc, lamp).FillRoundRect(lamp, size / 2, {light, light});

    place.left = lamp.right + Scale(10);
    // Declared before the guard, so that the font is deselected before it is deleted.
    const CFont font = MakeFont({.points = 22}, int(GetDpiForWindow(*this)));
    const SelectGuard select(dc, font);
    SetTextColor(dc, isDimmed ? look.disabledTextColor : look.titleColor);
    dc.DrawText(ItemText(IDC_RECORDED_TIME), place, DT_SINGLELINE | DT_VCENTER);
}

// The panel can be dragged at any place without a control.
LRESULT RecorderPanel::OnNcHitTest(CPoint screenPoint)
{
    const LRESULT place = SkinDialog::OnNcHitTest(screenPoint);
    // Windows moves a window by its caption, so the free client area passes for one. Other
    // results, such as borders, stay as they are.
    return place == HTCLIENT ? HTCAPTION : place;
}
