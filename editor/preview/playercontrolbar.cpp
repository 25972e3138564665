/*
 * Connects the player's controls with the project, which holds the play position, and the render
 * host, which plays and draws. Buttons, keys and the position bar end in OnControlButton, Seek or
 * Step, which change the host or the project. Their messages come back to the handlers at the end,
 * which update the controls through ShowState or, for a mere change of time, ShowPosition.
 * playedMs holds the last position reported by the host, so that a move by the user can be told
 * from normal playback. The volume is read and set in background jobs, which post their results
 * back.
 */
#include "editor/preview/playercontrolbar.h"

#include "audio/mixercontrol.h"
#include "common/drawing/fitting.h"
#include "editor/preview/resource.h"
#include "editor/render/frames/compositor.h"
#include "editor/project/content/frameclock.h"
#include "editor/resource.h"
#include "editor/tips.h"
#include "framework/resources.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

namespace {

// At 100% scaling.
constexpr int VideoMargin = 12, WarningHeight = 24, TrackHeight = 20, PanelHeight = 58;
constexpr int ButtonSize = 32, PictureSize = 22, Gap = 4, Margin = 8, VolumeWidth = 64;

// Indexed by Button, so the order must match the enum. ShowState and ToggleFullScreen later
// replace the first and the last picture.
constexpr int ButtonPictures[]{IDB_PLAYER_PLAY, IDB_PLAYER_STOP, IDB_PLAYER_PREVIOUS, IDB_PLAYER_NEXT,
                               IDB_PLAYER_FULL_SCREEN};
constexpr COLORREF WarningColor = RGB(255, 200, 96);

bool OpenSpeakers(MixerControl& mixer)
{
    return mixer.Open(MixerOfUsualOutput()) && mixer.FindSpeakerVolume();
}

} // namespace

PlayerControlBar::PlayerControlBar(TimelineProject& project, RenderHost& host)
    : SkinDialog(IDD_PLAYER_BAR), project(project), host(host)
{
    noCaption = true;
    OnMessage(WM_SIZE, &PlayerControlBar::Layout);
    OnMessage(WM_DESTROY, &PlayerControlBar::OnDestroy);
    OnMessage(WM_LBUTTONDOWN, &PlayerControlBar::OnPress);
    OnMessage(WM_SETFOCUS, &PlayerControlBar::KeepFocus);
    // The control IDs are IDC_PLAYER_BUTTON plus the Button value, and OnButton subtracts it
    // again.
    OnCommandRange(IDC_PLAYER_BUTTON, IDC_PLAYER_BUTTON + FullScreen, &PlayerControlBar::OnButton);
    OnMessage(UWM_PROJECT_CHANGED, &PlayerControlBar::OnProjectChanged);
    OnMessage(UWM_POSITION_CHANGED, &PlayerControlBar::OnPositionChanged);
    OnMessage(UWM_RENDER_POSITION, &PlayerControlBar::OnRenderPosition);
    // Uses this->project because the constructor's parameter hides the member. A part of 0.25 in a
    // project of 60,000 ms seeks to 15,000 ms.
    positionBar.onChoose = [this](double part) { Seek(int64_t(part * double(this->project.GetDuration()))); };
    volumeBar.onChoose = [this](double part) { SetVolume(part); };
}

PlayerControlBar::~PlayerControlBar()
{
    // Must come first: it gives this window back to its old parent while the window still exists.
    fullScreen.reset();
    Destroy(); // while the members that handle its last messages exist
}

bool PlayerControlBar::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetText("Preview");
    CreateControls();
    // Registered after the controls are created, because the notifications lead to ShowState,
    // which uses them.
    project.RegisterView(*this);
    host.onFrame = [this] { OnFrame(); };
    host.onSourceFault = [this](const CString& message) {
        warning = message;
        // The warning is drawn as a single line.
        std::ranges::replace(warning, '\n', ' ');
        RedrawStage();
    };
    return false;
}

void PlayerControlBar::CreateControls()
{
    const Tips tips("playctrltips");
    for (int i = 0; i < Volume; ++i) {
        buttons[i].Create(*this, IDC_PLAYER_BUTTON + i, tips[i]);
        buttons[i].LoadPicture(ButtonPictures[i], PictureSize);
        buttons[i].tip = tips[i];
        buttons[i].stepsTwice = i == PreviousFrame || i == NextFrame;
    }
    buttons[PlayPause].plate = SkinHost::Get().Look().checkedButton;
    positionBar.Create({.parent = *this, .id = IDC_PLAYER_POSITION});
    volumeBar.Create({.text = tips[Volume], .parent = *this, .id = IDC_PLAYER_BUTTON + Volume});
    volumeBar.tip = tips[Volume];

    volumeBar.Enable(false); // until the sound card has answered
    speakers->Run([this, post = Poster()] {
        MixerControl mixer;
        // A result of -1 makes ShowVolume disable the bar.
        const int percent = OpenSpeakers(mixer) ? mixer.VolumePercent() : -1;
        post([=, this] { ShowVolume(percent); });
    });
}

void PlayerControlBar::OnDestroy()
{
    project.UnregisterView(*this);
    // The host is only referenced here, so callbacks that use this object must not stay in it.
    // They are removed before Stop, so that stopping can't call them.
    host.onFrame = nullptr;
    host.onSourceFault = nullptr;
    host.SetQuizPlace(nullptr, {});
    host.Stop();
}

// Layout and painting.

void PlayerControlBar::Place(const CRect& rect)
{
    // Remembered even during full screen, because ToggleFullScreen moves the window to this place
    // afterwards.
    normalRect = rect;
    if (!fullScreen) Move(rect);
}

CRect PlayerControlBar::StageRect() const
{
    CRect stage = ClientRect();
    // A window lower than the panel gets an empty stage instead of a negative one: with a height
    // of 40 at 100% scaling, 40 - 58 becomes 0.
    stage.bottom = std::max(0L, stage.bottom - Scale(PanelHeight));
    return stage;
}

CRect PlayerControlBar::VideoRect() const
{
    return FitInto(FrameSizeOf(project.GetCurrentSequence()),
                   StageRect().Shrunk(IsFullScreen() ? 0 : Scale(VideoMargin)));
}

CRect PlayerControlBar::TimeRect() const
{
    // Uses the current places of the controls, so it's correct only after Layout has moved them.
    const CRect before = buttons[NextFrame].RectInParent();
    return CRect(before.right + Scale(Margin), before.top, volumeBar.RectInParent().left, before.bottom);
}

void PlayerControlBar::Layout()
{
    // A size message can arrive before the controls exist. The volume bar is created last, so if
    // it exists, the others do too.
    if (!volumeBar.Exists()) return;
    const CRect stage = StageRect();
    const int margin = Scale(Margin), top = stage.bottom + Scale(TrackHeight + 2);
    const CSize size(Scale(ButtonSize), Scale(ButtonSize));
    positionBar.Move(CRect(margin / 2, stage.bottom + Scale(2), stage.right - margin / 2, top));
    // Scales the whole offset instead of adding scaled parts, so rounding errors don't add up. At
    // 100% scaling, the buttons start at 12, 48, 84 and 120.
    for (int i = 0; i < FullScreen; ++i)
        buttons[i].Move(CRect(CPoint(Scale(Margin + Gap + i * (ButtonSize + Gap)), top), size));
    const CRect last(CPoint(stage.right - margin - size.cx, top), size);
    buttons[FullScreen].Move(last);
    volumeBar.Move(CRect(last.left - Scale(VolumeWidth), last.top, last.left, last.bottom));
    Invalidate();
    // Also tells the host the new place of the picture for a quiz.
    ShowState();
}

void PlayerControlBar::OnPaint(const CDC& dc)
{
    const CRect stage = StageRect();
    dc.FillSolidRect(CRect(0, stage.bottom, stage.right, ClientRect().bottom),
                     SkinHost::Get().Look().panelColor);
    DrawTimeText(dc);
    // While playing, ShowPosition invalidates just the time text and the position bar, so the
    // picture isn't drawn again here.
    if (RectVisible(dc, &stage)) PaintStage(dc);
}

void PlayerControlBar::PaintStage(const CDC& dc)
{
    const SkinLook& look = SkinHost::Get().Look();
    const CRect video = VideoRect();
    dc.FillSolidRect(StageRect(), IsFullScreen() ? RGB(0, 0, 0) : Shade(look.fieldColor, -14));
    host.DrawFrame(dc, video);

    constexpr UINT line = DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;
    SetBkMode(dc, TRANSPARENT);
    if (!warning.empty()) {
        const CRect band(0, 0, StageRect().right, Scale(WarningHeight));
        dc.FillSolidRect(band, Mix(look.fieldColor, WarningColor, 0.12));
        SetTextColor(dc, WarningColor);
        dc.DrawText(warning, band.Shrunk(Scale(Margin), 0), line | DT_PATH_ELLIPSIS);
    }
    const ProjectContent& content = project.Content();
    if (showsEmptyHint && !project.GetDuration() && content.callouts.empty() && content.captions.empty()) {
        SetTextColor(dc, look.disabledTextColor);
        dc.DrawText(LoadText(IDS_NOTHING_TO_PREVIEW), video, line);
    }
}

void PlayerControlBar::DrawTimeText(const CDC& dc) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const double rate = project.GetCurrentSequence().FrameRate();
    const CString position = TimeCode(project.PlayPosition(), rate);
    constexpr UINT format = DT_VCENTER | DT_SINGLELINE;
    CRect place = TimeRect();
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.staticTextColor);
    dc.DrawText(position, place, format);
    // Reserves a fixed width, so that the duration doesn't move when the frame number gets another digit.
    place.left += dc.TextSize(position.substr(0, position.find(';')) + ";00 ").cx;
    SetTextColor(dc, Shade(look.disabledTextColor, 24));
    dc.DrawText("/ " + TimeCode(project.GetDuration(), rate), place, format);
}

// User input.

bool PlayerControlBar::PreTranslateMessage(MSG& message)
{
    // The canvas needs the arrow keys itself, and a quiz needs all keys.
    const bool anywhere = message.wParam == VK_ESCAPE && !GetCapture();
    // Esc works with the focus in any control, but not while the mouse is captured, for example
    // while a bar is being dragged.
    if ((message.hwnd == *this || anywhere) && TakeKey(message)) return true;
    // In full-screen mode, there is no dialog that passes keys to the quiz.
    const bool key = message.message >= WM_KEYFIRST && message.message <= WM_KEYLAST;
    return fullScreen && key && IsDialogMessageW(*this, &message);
}

bool PlayerControlBar::TakeKey(const MSG& message)
{
    if (message.message != WM_KEYDOWN) return false;
    constexpr int64_t PageMs = 10'000;
    if (message.wParam == VK_LEFT || message.wParam == VK_RIGHT)
        Step(message.wParam == VK_LEFT ? -1 : 1);
    else if (message.wParam == VK_PRIOR || message.wParam == VK_NEXT)
        Seek(project.PlayPosition() + (message.wParam == VK_PRIOR ? -PageMs : PageMs));
    else if (message.wParam == VK_HOME || message.wParam == VK_END)
        Seek(message.wParam == VK_HOME ? 0 : project.GetDuration());
    else if (message.wParam == VK_ESCAPE && fullScreen)
        ToggleFullScreen();
    else if (message.wParam != VK_SPACE)
        return false;
    else if (!(HIWORD(message.lParam) & KF_REPEAT))
        OnControlButton(PlayPause);
    // A repeated Space also gets here. So holding it down doesn't toggle again, and the message
    // isn't passed on.
    return true;
}

void PlayerControlBar::OnButton(int id)
{
    // Makes the keys work after a click, but leaves the focus alone if it's already in a child,
    // such as a quiz.
    if (!IsChild(*this, GetFocus())) SetFocus(*this);
    OnControlButton(Button(id - IDC_PLAYER_BUTTON));
}

void PlayerControlBar::OnControlButton(Button button)
{
    switch (button) {
    case PlayPause:
        if (host.IsPlaying()) return Pause();
        // Only a paused playback before the end is resumed. Otherwise a new one is started.
        if (host.IsStarted() && project.PlayPosition() < project.GetDuration()) {
            host.Resume();
        } else {
            warning.clear(); // the next playback reports it again if necessary
            RedrawStage();
            host.Start();
        }
        return ShowState();
    case Stop:
        // If playback was started, the position isn't reset here. OnRenderPosition does that when
        // a report arrives after the host has stopped.
        return host.IsStarted() ? host.Stop() : project.SetPlayPosition(0);
    case PreviousFrame:
        return Step(-1);
    case NextFrame:
        return Step(1);
    case FullScreen:
        return ToggleFullScreen();
    case Volume:
        return SetVolume(volumeBar.Fraction());
    }
}

void PlayerControlBar::PlayFromStart()
{
    // Seek also pauses the host, so the button below can't be taken as a request to pause.
    Seek(0);
    OnControlButton(PlayPause);
}

void PlayerControlBar::Pause()
{
    if (!host.IsPlaying()) return;
    host.Pause();
    // Comes back as a position message, through which ShowState changes the button's picture.
    project.NotifyPositionChanged();
}

void PlayerControlBar::Seek(int64_t ms)
{
    host.Pause();
    // A time after the end becomes the end: Page Down at 55,000 of 60,000 ms asks for 65,000 and
    // gets 60,000.
    project.SetPlayPosition(project.FrameTimeAt(std::min(ms, project.GetDuration())));
}

void PlayerControlBar::Step(int frames)
{
    // Counts in frames, because a frame may not last whole milliseconds. At 30 frames per second
    // it lasts 33.3 ms, and adding 33 each time would drift.
    const FrameClock clock = FrameClock::OfRate(project.GetCurrentSequence().FrameRate());
    Seek(clock.TimeOf(clock.FrameAt(project.PlayPosition()) + frames) / 1000);
}

void PlayerControlBar::ToggleFullScreen()
{
    if (fullScreen) {
        fullScreen.reset();
        // FullScreenWindow restores the parent but not the place.
        Move(normalRect);
    } else {
        // The function is posted when the user closes the window, so full screen may already have
        // ended when it runs. Without the test, it would start again.
        fullScreen.emplace(*this, [this] {
            if (fullScreen) ToggleFullScreen();
        });
    }
    buttons[FullScreen].LoadPicture(fullScreen ? IDB_PLAYER_WINDOW : IDB_PLAYER_FULL_SCREEN, PictureSize);
    // Needed although the window was already resized: while emplace constructs the object,
    // IsFullScreen is still false, so the layout made then has the margin around the video.
    Layout();
}

void PlayerControlBar::SetVolume(double fraction)
{
    volumeBar.SetFraction(fraction);
    speakers->Run([=, this, post = Poster()] {
        MixerControl mixer;
        // The bar already shows the new value, so only a failure has to be posted back.
        if (OpenSpeakers(mixer) && mixer.SetVolumePercent(int(fraction * 100))) return;
        post([=, this, percent = mixer.VolumePercent()] { ShowVolume(percent); });
    });
}

void PlayerControlBar::ShowVolume(int percent)
{
    volumeBar.Enable(percent >= 0);
    // For -1, SetFraction limits -0.01 to 0.
    volumeBar.SetFraction(percent / 100.0);
}

// Updates from the project and the host.

LRESULT PlayerControlBar::OnProjectChanged(WPARAM parts, LPARAM replaced)
{
    if (parts & PartStructure) warning.clear();
    if (replaced) {
        host.Stop();
        host.ReleaseSources();
    } else if (parts != PartMarkers && host.IsPlaying() && !std::exchange(followPosted, true)) {
        // Several edits at once need one update.
        Post([this] {
            // Reset before the update, so that an edit made during it can post another one.
            followPosted = false;
            host.FollowEdits();
        });
    }
    return 0;
}

void PlayerControlBar::OnPositionChanged()
{
    // An empty playedMs differs from every position, so the host is also paused if it has reported
    // nothing yet.
    if (project.PlayPosition() != playedMs) host.Pause(); // the user has moved the play position
    ShowState();
}

LRESULT PlayerControlBar::OnRenderPosition(WPARAM, LPARAM ms)
{
    if (host.IsStarted()) {
        playedMs = ms;
        // The first report after a start must also change the button. Later ones need just the
        // time and the bar.
        shownPlaying ? ShowPosition() : ShowState();
    } else if (std::exchange(playedMs, std::nullopt)) {
        // Happens once per playback, because playedMs is now empty. Later reports leave a position
        // chosen by the user alone.
        project.SetPlayPosition(0);
    }
    return 0;
}

void PlayerControlBar::OnFrame()
{
    if (!host.IsPlaying()) return RedrawStage();
    // Paints immediately, because video needs no buffer and must not wait until the program is idle.
    const CClientDC dc(*this);
    // Drawing directly would otherwise paint the frame over the warning.
    if (!warning.empty()) ExcludeClipRect(dc, 0, 0, StageRect().right, Scale(WarningHeight));
    host.DrawFrame(dc, VideoRect());
}

void PlayerControlBar::ShowPosition()
{
    const int64_t duration = project.GetDuration();
    positionBar.SetFraction(duration ? double(project.PlayPosition()) / double(duration) : 0);
    const CRect time = TimeRect();
    InvalidateRect(*this, &time, FALSE);
}

void PlayerControlBar::ShowState()
{
    if (std::exchange(shownPlaying, host.IsPlaying()) != host.IsPlaying())
        buttons[PlayPause].LoadPicture(shownPlaying ? IDB_PLAYER_PAUSE : IDB_PLAYER_PLAY, PictureSize);
    const bool hasContent = project.GetDuration() > 0;
    // Full screen isn't included, so it stays available for an empty project.
    for (int i = 0; i < FullScreen; ++i) buttons[i].Enable(hasContent);
    positionBar.Enable(hasContent);
    host.SetQuizPlace(*this, VideoRect());
    host.ShowQuizAt();
    ShowPosition();
    RedrawStage();
}

void PlayerControlBar::RedrawStage()
{
    const CRect stage = StageRect();
    // Doesn't erase the background, because PaintStage fills the whole stage itself.
    InvalidateRect(*this, &stage, FALSE);
    if (onStageChange) onStageChange();
}
