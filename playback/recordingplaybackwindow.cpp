#include "playback/recordingplaybackwindow.h"

#include <algorithm>

#include "common/drawing/fitting.h"
#include "framework/font.h"
#include "recfile/quiz/quizfile.h"

namespace {

constexpr UINT_PTR FollowTimer = 1;
constexpr int WarningHeight = 24;

} // namespace

OpenedRecording::OpenedRecording(const CString& path, const CString& password)
    : path(path), password(password), reader(std::make_unique<RecordingReader>()),
      sound(std::make_unique<RecordingDocument>())
{
    if (!reader->Open(path, password)) {
        error = reader->lastError;
        return;
    }
    if (!sound->Open(path, password)) {
        error = RecordingError::NotARecording;
        return;
    }
    ReadRecordingQuiz(path, quizItems, password);
    std::ranges::stable_sort(quizItems, {}, &QuizItem::startMs);
}

RecordingPlaybackWindow::RecordingPlaybackWindow()
{
    OnMessage(WM_PAINT, &RecordingPlaybackWindow::OnPaint);
    OnMessage(WM_SIZE, &RecordingPlaybackWindow::OnSize);
    OnMessage(WM_TIMER, &RecordingPlaybackWindow::Follow);
    OnMessage(WM_NCHITTEST, &RecordingPlaybackWindow::OnHitTest);
    OnMessage(WM_DESTROY, &RecordingPlaybackWindow::MarkEnded);
    quizWindow.onCommit = [this] { SetState(Playing); };
}

bool RecordingPlaybackWindow::Create(HWND parent, const CRect& place)
{
    return CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS,
                         .exStyle = WS_EX_CONTROLPARENT,
                         .rect = place,
                         .parent = parent}) &&
           quizWindow.Create(*this);
}

bool RecordingPlaybackWindow::Open(OpenedRecording recording)
{
    MarkEnded();
    fetcher.reset();
    shown = {};
    overlays = nullptr;
    Invalidate();
    isIncomplete = isFileLost = false;
    if (recording.error != RecordingError::None) return false;
    quizItems = std::move(recording.quizItems);
    Use(std::move(recording));
    Seek(0);
    return true;
}

void RecordingPlaybackWindow::Use(OpenedRecording recording)
{
    path = recording.path;
    password = recording.password;
    isIncomplete = recording.reader->IsIncomplete();
    isFileLost = false;
    video = recording.reader->video;
    overlays = recording.reader->overlays;
    clock.Open(std::move(recording.sound), ConvertRecordingTime(video.frameCount, false, video.frameRate));
    const auto show = [this, post = Poster(), of = overlays](FrameFetcher::Picture picture) {
        post([=, this] {
            if (of != overlays) return; // they belong to the previous recording
            shown = picture;
            isFileLost |= picture.isFileLost;
            isIncomplete |= picture.isDamaged && !picture.isFileLost;
            Invalidate();
            SendMessageW(GetParent(*this), UWM_PLAYBACK_FRAME, 0, 0);
        });
    };
    fetcher = MakeBackground<FrameFetcher>(std::move(recording.reader), show);
}

// After a loose cable or a sleep of the computer, the open file can't be read any more, although its disk is
// back. Continues at the same position with a new one.
void RecordingPlaybackWindow::FindLostFile()
{
    if (!(isFileLost || clock.HasLostFile()) || std::exchange(isLookingForFile, true)) return;
    CThread([this, path = path, password = password, of = overlays, post = Poster()](std::stop_token) {
        const auto found = std::make_shared<OpenedRecording>(path, password);
        post([=, this] {
            isLookingForFile = false;
            if (of != overlays || found->error != RecordingError::None) return;
            const int64_t position = clock.Now();
            Use(std::move(*found));
            clock.Set(position);
            if (state == Playing) RunClock();
            Follow();
            Invalidate();
        });
    }).Release();
}

// The viewer may only connect headphones when a recording turns out to be silent.
void RecordingPlaybackWindow::FindSoundDevice()
{
    constexpr ULONGLONG Interval = 1000;
    // If a device was removed, a warning says how to look for another one.
    if (GetTickCount64() < nextDeviceSearch || !clock.LacksDevice() || clock.HasLostItsSound()) return;
    nextDeviceSearch = ULLONG_MAX;
    CThread([this, open = clock.openDevice, format = clock.SoundFormat(), post = Poster()](std::stop_token) {
        const bool isFound = open(format) != nullptr;
        post([=, this] {
            nextDeviceSearch = GetTickCount64() + Interval;
            if (isFound && state == Playing && clock.LacksDevice()) RunClock();
        });
    }).Release();
}

void RecordingPlaybackWindow::SetState(State newState)
{
    if (std::exchange(state, newState) == newState) return;
    if (state == Playing) {
        awake.emplace(StayAwake::Pictures);
        RunClock();
        SetTimer(*this, FollowTimer, 10, nullptr);
    } else {
        awake.reset();
        clock.Pause();
        KillTimer(*this, FollowTimer);
    }
    if (state != Asking) quizWindow.Show(false);
    PostMessageW(GetParent(*this), UWM_PLAYBACK_FRAME, 0, 0);
}

void RecordingPlaybackWindow::Play()
{
    Seek(0);
    Resume();
}

void RecordingPlaybackWindow::Pause()
{
    if (state == Playing) SetState(Paused);
}

void RecordingPlaybackWindow::Resume()
{
    if (!overlays || state == Asking) return;
    FindLostFile();
    const bool isAtEnd = clock.Now() >= clock.Length() && nextQuiz == quizItems.size();
    if (state == Ended || isAtEnd) Seek(0);
    SetState(Playing);
}

void RecordingPlaybackWindow::MarkEnded()
{
    SetState(Ended);
    clock.Set(clock.Now()); // closes the sound card
}

void RecordingPlaybackWindow::Seek(int64_t milliseconds)
{
    if (!overlays) return;
    FindLostFile();
    clock.Set(milliseconds);
    // A quiz belongs to the picture that is visible at its time. The last one is also visible at the end.
    const int64_t pictureMs = ConvertRecordingTime(FrameNow(), false, video.frameRate);
    nextQuiz = std::ranges::lower_bound(quizItems, pictureMs, {}, &QuizItem::startMs) - quizItems.begin();
    if (state == Playing)
        RunClock();
    else
        SetState(Paused);
    Follow();
}

int RecordingPlaybackWindow::FrameNow()
{
    return int(
        std::min<int64_t>(ConvertRecordingTime(clock.Now(), true, video.frameRate), video.frameCount - 1));
}

// Shows the picture for the current time of the clock, and skips those before it.
void RecordingPlaybackWindow::Follow()
{
    if (!fetcher) return;
    if (const CRect place = PictureRect(); !place.IsEmpty()) fetcher->Fetch(FrameNow(), place.Size());
    if (state != Playing) return;
    if (IsQuizDue())
        AskQuiz();
    else if (clock.Now() >= clock.Length())
        MarkEnded();
    else
        FindSoundDevice();
}

// The length is rounded, so a quiz at the end may have a later time.
bool RecordingPlaybackWindow::IsQuizDue()
{
    const int64_t now = clock.Now();
    return nextQuiz < quizItems.size() && (now >= clock.Length() || quizItems[nextQuiz].startMs <= now);
}

// A quiz on the first picture is asked before anything is heard.
void RecordingPlaybackWindow::RunClock()
{
    if (!IsQuizDue()) clock.Run();
}

void RecordingPlaybackWindow::AskQuiz()
{
    SetState(Asking);
    quizWindow.ShowQuestion(quizItems[nextQuiz++]);
}

CSize RecordingPlaybackWindow::UsualSizeOf(CSize picture, CSize screen, int dpi)
{
    const auto enlarged = [&](int factor) {
        return CSize(picture.cx * std::max(factor, 1), picture.cy * std::max(factor, 1));
    };
    // A scaling of 150% is rounded up if that leaves room for the window's frame.
    const CSize larger = enlarged((dpi + USER_DEFAULT_SCREEN_DPI / 2) / USER_DEFAULT_SCREEN_DPI);
    const bool fits = larger.cx <= screen.cx * 9 / 10 && larger.cy <= screen.cy * 8 / 10;
    return fits ? larger : enlarged(dpi / USER_DEFAULT_SCREEN_DPI);
}

CSize RecordingPlaybackWindow::UsualSize() const
{
    if (!overlays) return {};
    MONITORINFO monitor{sizeof monitor};
    GetMonitorInfoW(MonitorFromWindow(*this, MONITOR_DEFAULTTOPRIMARY), &monitor);
    return UsualSizeOf(overlays->frameSize, CRect(monitor.rcWork).Size(), int(GetDpiForWindow(*this)));
}

CRect RecordingPlaybackWindow::PictureRect() const
{
    if (!overlays) return {};
    const CRect client = ClientRect();
    const CSize size = UsualSize();
    if (enlarges || size.cx > client.Width() || size.cy > client.Height()) return FitInto(size, client);
    return CRect(client.Center() - CPoint(size.cx / 2, size.cy / 2), size);
}

const char* RecordingPlaybackWindow::Warning() const
{
    if (isFileLost || clock.HasLostFile())
        return "This film can't be read. Connect its disk, then pause and play to continue.";
    if (isIncomplete) return "Parts of this film are missing: its file is damaged or incomplete.";
    if (clock.HasLostItsSound()) return "The sound device is gone. Pause and play to look for another one.";
    // The "N" editions of Windows have no decoder for MP3.
    if (clock.HasUnreadableSound())
        return "The sound can't be played. Windows may need its \"Media Feature Pack\" for it.";
    return nullptr;
}

CRect RecordingPlaybackWindow::WarningRect() const
{
    return Warning() ? CRect(0, 0, ClientRect().right, Scale(WarningHeight)) : CRect();
}

void RecordingPlaybackWindow::OnSize()
{
    if (quizWindow.Exists()) quizWindow.Move(ClientRect());
    Invalidate();
    Follow();
}

void RecordingPlaybackWindow::OnPaint()
{
    const CPaintDC dc(*this);
    PaintWarning(dc);
    const CRect client = ClientRect(), picture = shown.canvas ? PictureRect() : CRect();
    if (shown.canvas) shown.canvas->DrawTo(dc, picture);
    ExcludeClipRect(dc, picture.left, picture.top, picture.right, picture.bottom);
    dc.FillSolidRect(client, overlays ? overlays->player.backgroundColor & 0xFFFFFF : 0);
    if (overlays && !(picture == client)) DrawPixelPicture(dc, client, overlays->playerPicture);
    SelectClipRgn(dc, nullptr);
}

// Paints the warning into the picture, because a message box would interrupt the recording.
void RecordingPlaybackWindow::PaintWarning(const CDC& dc) const
{
    const CRect band = WarningRect();
    if (band.IsEmpty()) return;
    const CFont letters = MakeFont({.points = 9}, int(GetDpiForWindow(*this)));
    const SelectGuard font(dc, letters);
    dc.FillSolidRect(band, RGB(56, 48, 36));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, RGB(255, 200, 96));
    dc.DrawText(Warning(), band, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    ExcludeClipRect(dc, band.left, band.top, band.right, band.bottom);
}
