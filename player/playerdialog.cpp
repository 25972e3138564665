/*
 * Plays a recording and its further parts in a window with a title, a picture and a bar of
 * controls. OnInitDialog opens part 0 and then takes the window's settings from it. From there,
 * the frame messages of the playback window drive Follow, which updates the controls and goes on
 * to the next part, a repetition or the exit. OpenPart makes each change of part, and Layout
 * places everything again when the size, the frame or the controls change. The member
 * beforeFullScreen is both the flag for full screen and the placement to return to.
 */
#include "player/playerdialog.h"

#include "common/drawing/fitting.h"
#include "common/files/paths.h"
#include "common/files/playerwindowsettings.h"
#include "common/system/waiting.h"
#include "common/text/time.h"
#include "framework/app.h"
#include "playback/passworddialog.h"
#include "player/mediafile.h"
#include "skin/controls/skinmenu.h"
#include "skin/skinhost.h"
#include "skin/windows/askwithcancel.h"
#include "skin/windows/progressdialog.h"

namespace {

constexpr int BarHeight = 40, ButtonSize = 30, SliderHeight = 20, Gap = 6, TimeWidth = 112, LeastWidth = 440,
              LeastHeight = 260, QuizWidth = 640, QuizHeight = 360;
// The slider counts in thousandths of the length, whatever the length is, so positions are
// converted in Follow and OnSlider.
constexpr int SliderSteps = 1000, KeyStepMs = 5000;
constexpr DWORD TimeForPicture = 10'000;

MONITORINFO ScreenOf(HWND window)
{
    // Windows fills the structure only if its size has been set before the call.
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(window, MONITOR_DEFAULTTOPRIMARY), &monitor);
    return monitor;
}

} // namespace

PlayerDialog::PlayerDialog(CString path, CString password, int templateId)
    : SkinDialog(templateId), path(std::move(path)), password(std::move(password))
{
    showBottomBand = false;
    Control(IDC_POSITION, slider);
    OnCommand(ID_PLAY, &PlayerDialog::PlayOrPause);
    OnCommand(ID_STOP, &PlayerDialog::Stop);
    OnCommand(ID_FULL_SCREEN, &PlayerDialog::ToggleFullScreen);
    OnCommand(ID_CONTROLS, &PlayerDialog::ToggleControls);
    OnCommand(ID_EXIT, &PlayerDialog::OnCloseButton);
    OnMessage(WM_CLOSE, &PlayerDialog::OnCloseButton);
    OnMessage(UWM_PLAYBACK_FRAME, &PlayerDialog::Follow);
    OnMessage(UWM_SLIDER_POSITION, &PlayerDialog::OnSlider);
    OnMessage(WM_SIZE, &PlayerDialog::Layout);
    OnMessage(WM_GETMINMAXINFO, &PlayerDialog::OnMinMax);
    OnMessage(WM_DISPLAYCHANGE, &PlayerDialog::OnDisplayChange);
    OnMessage(WM_RBUTTONUP, &PlayerDialog::OnRightClick);
    OnMessage(WM_LBUTTONDBLCLK, &PlayerDialog::OnDoubleClick);
}

// A file that isn't a recording has no overlays, so the defaults of PlayerWindowBlock apply to it.
PlayerWindowBlock PlayerDialog::WindowSettings() const
{
    return playback.Overlays() ? playback.Overlays()->player : PlayerWindowBlock();
}

bool PlayerDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    Send(WM_SETICON, ICON_BIG, LPARAM(LoadIconW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(IDI_PROGRAM))));
    const auto add = [this](ToolButton& button, int command, int picture, const char* name) {
        button.Create(*this, command, name);
        button.LoadPicture(picture, 22);
        button.tip = name;
    };
    add(playButton, ID_PLAY, IDB_PLAY, "Play / Pause");
    add(stopButton, ID_STOP, IDB_STOP, "Stop");
    add(fullScreenButton, ID_FULL_SCREEN, IDB_FULL_SCREEN, "Full screen");
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    slider.SetRange(0, SliderSteps);
    slider.jumpsToClick = true;

    playback.Create(*this);
    // Esc in the quiz window leaves full screen but doesn't close the player, unlike OnCancel.
    playback.quizWindow.onEscape = [this] {
        if (beforeFullScreen) ToggleFullScreen();
    };
    const bool plays = OpenPart(0);
    // The button for playing stays enabled, because a derived class can use it for a file that
    // isn't a recording.
    for (const int id : {ID_STOP, ID_FULL_SCREEN, IDC_POSITION}) EnableWindow(Item(id), plays);
    playback.Show(plays);
    // The settings come from the opened recording, so this has to follow OpenPart and precede each
    // call of Wants. Later parts don't change them.
    settings = WindowSettings();
    ShowTitle();
    showsControls = Wants(PlayerWindowBlock::AllowControls) && Wants(PlayerWindowBlock::ShowControls);
    // The order matters: FitWindow measures the space around the picture, which is right only
    // after the caption and the layout are set. Maximizing and full screen come last, so that
    // there is a fitted window to return to.
    ShowFrame();
    FitWindow();
    if (settings.showState == PlayerWindowSettings::Maximized) ShowWindow(*this, SW_MAXIMIZE);
    if (settings.showState == PlayerWindowSettings::FullScreen) ToggleFullScreen();
    if (Wants(PlayerWindowBlock::ProgressWindow)) WaitForFirstPicture();
    // Without visible controls, there would be no button to start the recording, so it starts by
    // itself.
    if (Wants(PlayerWindowBlock::AutoPlay) || !showsControls) playback.Resume();
    return true;
}

// Tries the password of the first part, then asks for the part's own one if that fails. A missing
// part is reported only if the attempt before it didn't fail as well, so several in a row give one
// message. A cancelled opening closes the dialog.
bool PlayerDialog::OpenPart(size_t number, int direction)
{
    part = number;
    // Frame messages can arrive while a question is on the screen. This keeps Follow from starting
    // another part in the meantime.
    isOpening = true;
    const auto open = [this](const CString& key) {
        return AskWithCancel("Opening the recording ...",
                             [path = ShownFile(), key] { return OpenedRecording(path, key); });
    };
    std::optional<OpenedRecording> recording = open(password);
    // Captures by reference and so judges the latest attempt. It is false for part 0 and for a
    // cancelled opening.
    const auto fails = [&] { return part > 0 && recording && recording->error != RecordingError::None; };
    if (fails() && recording->error != RecordingError::NotARecording) {
        const std::optional<CString> own = AskRecordingPassword(ShownFile()); // each part can have another
        recording = own ? open(*own) : std::nullopt;
    }
    // If the disk is away, all further parts are missing.
    if (!std::exchange(isPartMissing, fails()) && isPartMissing)
        AfxMessageBox(DescribeUnplayable(ShownFile()));
    isOpening = false;
    if (!recording) {
        EndDialog(IDCANCEL);
        return false;
    }
    if (playback.Open(std::move(*recording))) return true;
    // Going back from part 0, the sum 0 + -1 wraps to the largest size_t. The comparison below
    // then fails and ends the search, just as it does after the last part.
    const size_t next = number + direction;
    return direction && next <= furtherParts.size() && OpenPart(next, direction);
}

// Skips parts that can't be opened, and resumes only if one is found. OpenPart itself leaves the
// playback paused.
void PlayerDialog::PlayPart(size_t number)
{
    if (OpenPart(number, 1)) playback.Resume();
}

// This can take a while for a large recording on a network drive.
void PlayerDialog::WaitForFirstPicture()
{
    ProgressDialog window;
    window.title = title;
    window.message = "Preparing the recording, please wait a moment ...";
    window.job->percent = 50; // the file has been opened
    if (window.Create()) window.ShowProgress(false, false);
    // The wait has a limit, so that a recording without a picture doesn't hold up the dialog for
    // good.
    WaitWithMessages([this] { return playback.GetCurrentFrame() >= 0; }, TimeForPicture);
}

void PlayerDialog::ShowTitle()
{
    CString text = FieldText(settings.title);
    // The name of the current part is used, so the title can change with the part.
    if (text.empty()) text = GetFileNameOfPath(ShownFile());
    if (playback.clock.LacksDevice()) text += "  ·  No sound device";
    // Follow calls this for each frame. Setting the text and painting again are left out while the
    // title is the same.
    if (std::exchange(title, text) == text) return;
    SetText(title);
    Invalidate();
}

// The layout starts below the caption, so it has to be calculated again after the caption is shown
// or hidden.
void PlayerDialog::ShowFrame()
{
    ShowCaption(!beforeFullScreen && !settings.noBorder);
    Layout();
}

// Shows the recording at its own size if it fits on the screen. The answers of a quiz would be cut off in a
// small window.
void PlayerDialog::FitWindow()
{
    if (!playback.Overlays()) return;
    const CRect screen = ScreenOf(*this).rcWork, window = WindowRect(), view = playback.ClientRect();
    // The caption, the border and the bar take the same space at any size of the window, so the
    // picture's size plus this gives the window's size.
    const CSize around(window.Width() - view.Width(), window.Height() - view.Height());
    // The window may take nine tenths of the screen. On 1920 x 1040 with 10 x 80 around the
    // picture, 1718 x 856 are left for it.
    const CRect room({}, CSize(screen.Width() * 9 / 10 - around.cx, screen.Height() * 9 / 10 - around.cy));
    CSize size = playback.UsualSize();
    if (size.cx > room.Width() || size.cy > room.Height()) size = FitInto(size, room).Size();
    // A quiz enlarges a small picture area, but not beyond the room on the screen.
    if (playback.HasQuizzes())
        size = CSize(std::max<int>(size.cx, std::min(Scale(QuizWidth), room.Width())),
                     std::max<int>(size.cy, std::min(Scale(QuizHeight), room.Height())));
    size = CSize(std::max<int>(size.cx + around.cx, Scale(LeastWidth)),
                 std::max<int>(size.cy + around.cy, Scale(LeastHeight)));
    Move(CRect(screen.Center() - CPoint(size.cx / 2, size.cy / 2), size));
}

void PlayerDialog::Layout()
{
    // WM_SIZE can arrive before OnInitDialog has created the playback window.
    if (!playback.Exists()) return;
    const int border = noCaption ? 0 : 1;
    CRect view = ClientRect().Shrunk(border);
    view.top = CaptionRect().bottom;
    if (const CRect band = BottomBandRect(); !band.IsEmpty()) view.bottom = band.top;
    // Hidden controls give the bar a height of zero, so the picture reaches down to its lower edge
    // without a special case.
    bar = CRect(view.left, view.bottom - (showsControls ? Scale(BarHeight) : 0), view.right, view.bottom);
    view.bottom = bar.top;
    // In a window that is only a little larger, the text stays sharp.
    playback.enlarges = beforeFullScreen || IsZoomed(*this);
    playback.Move(view);

    // Each call of place cuts its item and a gap off this rectangle, so the slider must come last
    // to get what remains. Of 428 units, the three buttons take 36 each and the time 118, which
    // leaves 202. If the time isn't shown, it takes nothing and the slider gets 320.
    CRect rest = bar.Shrunk(Scale(Gap), Scale(BarHeight - ButtonSize) / 2);
    const auto place = [&](int id, int width, bool atRight, bool shown = true) {
        ShowWindow(Item(id), showsControls && shown ? SW_SHOW : SW_HIDE);
        if (!shown) return;
        const int height = Scale(id == IDC_POSITION ? SliderHeight : ButtonSize);
        MoveWindow(Item(id), atRight ? rest.right - width : rest.left, bar.Center().y - height / 2, width,
                   height, TRUE);
        atRight ? rest.right -= width + Scale(Gap) : rest.left += width + Scale(Gap);
    };
    place(ID_PLAY, Scale(ButtonSize), false);
    place(ID_STOP, Scale(ButtonSize), false);
    place(ID_FULL_SCREEN, Scale(ButtonSize), true);
    place(IDC_TIME, Scale(TimeWidth), true, Wants(PlayerWindowBlock::ShowTime) && playback.Overlays());
    place(IDC_POSITION, rest.Width(), false);
    Invalidate();
}

void PlayerDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    // With a recording, the playback window shows the picture. Otherwise its place is filled here
    // with a hint.
    if (playback.Overlays()) return;
    const SkinLook& look = SkinHost::Get().Look();
    dc.FillSolidRect(playback.RectInParent(), look.fieldColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    dc.DrawText("Press Play to watch it in your video player.", playback.RectInParent(),
                DT_SINGLELINE | DT_CENTER | DT_VCENTER);
}

void PlayerDialog::Follow()
{
    ShowTitle();
    const int64_t now = playback.Position(), length = playback.ReadDuration();
    if (const CString time = FormatClock(now) + " / " + FormatClock(length); time != ItemText(IDC_TIME))
        SetItemText(IDC_TIME, time);
    // The thumb is a child of the slider, and either can hold the mouse. Moving the slider then
    // would pull it away from the user. Once the mouse is released, the old seek position is
    // forgotten.
    if (!IsChild(slider, GetCapture()) && GetCapture() != slider) {
        sought = -1;
        // At 30,000 of 120,000 ms, this gives step 250. The product is calculated in 64 bits, and
        // a length of zero must not reach the division.
        if (length > 0) slider.SetPosition(int(now * SliderSteps / length));
    }
    const bool playing = playback.GetState() == RecordingPlaybackWindow::Playing;
    // The picture is loaded only when the state changes, not for each frame.
    if (std::exchange(showsPause, playing) != playing)
        playButton.LoadPicture(playing ? IDB_PAUSE : IDB_PLAY, 22);
    // A recording without a length is left alone at its end, since a repetition would end again at
    // once.
    if (playback.GetState() != RecordingPlaybackWindow::Ended || length == 0 || isOpening) return;
    // Further parts come first, so repeating and closing wait for the end of the last part.
    if (part < furtherParts.size()) return PlayPart(part + 1);
    if (Wants(PlayerWindowBlock::Loop))
        part > 0 ? PlayPart(0) : playback.Play();
    else if (Wants(PlayerWindowBlock::ExitAtEnd))
        OnCloseButton();
}

void PlayerDialog::PlayOrPause()
{
    if (playback.GetState() == RecordingPlaybackWindow::Playing) return playback.Pause();
    // After the end, everything starts again.
    playback.GetState() == RecordingPlaybackWindow::Ended&& part > 0 ? PlayPart(0) : playback.Resume();
}

// Returns to the beginning of the first part and stays paused there, as nothing here resumes the
// playback.
void PlayerDialog::Stop()
{
    playback.Pause();
    if (part > 0) OpenPart(0);
    playback.Seek(0);
}

// Reverses the calculation in Follow: step 250 of 120,000 ms seeks to 30,000 ms. Follow resets the
// member sought after the mouse is released, so that a later click on the same position counts
// again.
LRESULT PlayerDialog::OnSlider(WPARAM, LPARAM position)
{
    // A click reports its position twice. In between, a quiz or the next part may have begun.
    if (std::exchange(sought, position) != position)
        playback.Seek(playback.ReadDuration() * position / SliderSteps);
    return 0;
}

// At its start, a further part continues the one before.
void PlayerDialog::Step(int milliseconds)
{
    // At 2,000 ms in part 1, five seconds back give -3,000. If part 0 lasts 60,000 ms, the
    // playback goes on at 57,000 ms.
    const int64_t position = playback.Position() + milliseconds;
    if (position >= 0 || part == 0) return playback.Seek(position);
    // The state must be read before pausing and opening, which both change it.
    const bool plays = playback.GetState() == RecordingPlaybackWindow::Playing;
    playback.Pause();
    if (!OpenPart(part - 1, -1)) return;
    playback.Seek(playback.ReadDuration() + position);
    if (plays) playback.Resume();
}

void PlayerDialog::ToggleFullScreen()
{
    if (!playback.Overlays()) return;
    // The member is emptied before the window changes, because SetWindowPlacement sends WM_SIZE
    // and Layout already asks whether the screen is full.
    std::optional<WINDOWPLACEMENT> before = std::exchange(beforeFullScreen, std::nullopt);
    if (before) {
        SetWindowPlacement(*this, &*before);
    } else {
        // The placement is saved before a maximized window is restored. It thus includes the
        // maximized state, which returns when full screen ends.
        GetWindowPlacement(*this, &beforeFullScreen.emplace(WINDOWPLACEMENT{sizeof(WINDOWPLACEMENT)}));
        if (IsZoomed(*this)) ShowWindow(*this, SW_RESTORE);
        Move(ScreenOf(*this).rcMonitor);
    }
    ShowFrame();
}

// A projector may have another size.
void PlayerDialog::OnDisplayChange()
{
    if (beforeFullScreen) Move(ScreenOf(*this).rcMonitor);
}

void PlayerDialog::ToggleControls()
{
    // Hiding is possible at any time, but showing needs the permission of the recording.
    showsControls = !showsControls && Wants(PlayerWindowBlock::AllowControls);
    Layout();
}

// In full screen, the first Esc only leaves it, and the next one closes the window.
void PlayerDialog::OnCancel()
{
    beforeFullScreen ? ToggleFullScreen() : OnCloseButton();
}

bool PlayerDialog::PreTranslateMessage(MSG& message)
{
    if (message.message == WM_KEYUP && message.hwnd == slider) return true; // it would send its old position
    if (message.message != WM_KEYDOWN) return false;
    // This comes before the check for a quiz, so F11 works during a question, too.
    if (message.wParam == VK_F11) {
        ToggleFullScreen();
        return true;
    }
    // The viewer may be typing an answer.
    if (playback.GetState() == RecordingPlaybackWindow::Asking) return false;
    // Returning true keeps the key from the focused control. Otherwise, Space would also press a
    // focused button.
    switch (message.wParam) {
    case VK_SPACE:
        PlayOrPause();
        return true;
    case 'C':
        ToggleControls();
        return true;
    case VK_LEFT:
    case VK_RIGHT:
        // The arrows are swallowed even if seeking isn't allowed, so they don't move the focus in
        // the dialog.
        if (Wants(PlayerWindowBlock::AllowControls)) Step(message.wParam == VK_LEFT ? -KeyStepMs : KeyStepMs);
        return true;
    }
    return false;
}

void PlayerDialog::OnDoubleClick(UINT, CPoint point)
{
    if (playback.RectInParent().Contains(point)) ToggleFullScreen();
}

void PlayerDialog::OnRightClick(UINT, CPoint point)
{
    if (!Wants(PlayerWindowBlock::ContextMenu) || !playback.Overlays()) return;
    SkinMenu menu(IDR_PLAYER_MENU);
    menu.EnableCommands(
        [this](int id) { return id != ID_CONTROLS || Wants(PlayerWindowBlock::AllowControls); });
    CheckMenuItem(menu, ID_CONTROLS, showsControls ? MF_CHECKED : MF_UNCHECKED);
    CheckMenuItem(menu, ID_FULL_SCREEN, beforeFullScreen ? MF_CHECKED : MF_UNCHECKED);
    // The mouse message has client coordinates, but a menu is placed in screen coordinates.
    ClientToScreen(*this, &point);
    menu.Track(*this, point);
}

LRESULT PlayerDialog::OnMinMax(WPARAM, LPARAM lParam)
{
    // FitWindow uses the same least size, so it doesn't choose one that the user couldn't set.
    reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = CPoint(Scale(LeastWidth), Scale(LeastHeight));
    return 0;
}

LRESULT PlayerDialog::OnNcHitTest(CPoint screenPoint)
{
    // In full screen, the edges of the window can't be dragged.
    const LRESULT edge = beforeFullScreen ? HTNOWHERE : SizingEdgeAt(screenPoint);
    return edge != HTNOWHERE ? edge : SkinDialog::OnNcHitTest(screenPoint);
}
