#include "spare/recorder/tools/streamstripview.h"

#include "media/framegrabs.h"
#include "playback/passworddialog.h"
#include "recfile/recordingreader.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/stillpicture.h"

namespace {

constexpr int TitleHeight = 18, StripHeight = 90, PictureWidth = 120, CaptionHeight = 16;
constexpr int64_t PictureMs = 1000; // one picture per second
constexpr int SoundRate = 8000, SoundChannels = 2, BarSteps = 10'000;
constexpr UINT FollowTimer = 1, FollowPeriod = 50;
constexpr COLORREF GroundColor = RGB(40, 40, 40), TitleColor = RGB(70, 70, 70),
                   CurrentColor = RGB(28, 110, 180), TextColor = RGB(230, 230, 230),
                   MarkColor = RGB(90, 90, 50), LeftColor = RGB(230, 80, 70), RightColor = RGB(80, 200, 90);

CStringArray DescribeHead(const RecordingReader& reader)
{
    const VideoStreamInfo& video = reader.video;
    return {FieldText(reader.header.headText),
            Format("%d × %d, %.2f frames per second", video.width, video.height, video.frameRate),
            Format("%d frames, %d sounds", video.frameCount, reader.header.audioCount)};
}

} // namespace

StreamStripView::StreamStripView()
{
    OnMessage(WM_PAINT, &StreamStripView::OnPaint);
    OnMessage(WM_SIZE, &StreamStripView::SetBars);
    OnMessage(WM_HSCROLL, &StreamStripView::OnHScroll);
    OnMessage(WM_VSCROLL, &StreamStripView::OnVScroll);
    OnMessage(WM_KEYDOWN, &StreamStripView::OnKeyDown);
    OnMessage(WM_LBUTTONDOWN, &StreamStripView::OnLButtonDown);
    OnMessage(WM_MOUSEMOVE, &StreamStripView::OnMouseMove);
    OnMessage(WM_LBUTTONUP, &StreamStripView::OnLButtonUp);
    OnMessage(WM_TIMER, &StreamStripView::Follow);
    OnMessage(WM_DESTROY, &StreamStripView::Stop);
}

bool StreamStripView::Create(HWND parent, const CRect& place)
{
    return CWnd::Create({.style = WS_CHILD | WS_VISIBLE | WS_HSCROLL | WS_VSCROLL | WS_TABSTOP,
                         .rect = place,
                         .parent = parent});
}

bool StreamStripView::Open(const CString& path)
{
    Stop();
    rows.clear();
    head.clear();
    current = top = 0;
    start = length = 0;
    if (IsRecordingName(path)) {
        const std::optional<CString> password = AskRecordingPassword(path);
        RecordingReader reader;
        if (password && reader.Open(path, *password)) head = DescribeHead(reader);
    } else {
        const FileFacts facts = ReadFileFacts(path);
        for (const VideoStreamInfo& stream : facts.video)
            rows.push_back({.title = Format("Video %d: %d × %d, %.2f frames per second", stream.streamIndex,
                                            stream.width, stream.height, stream.frameRate),
                            .stream = stream.streamIndex,
                            .frameRate = stream.frameRate});
        for (const AudioStreamInfo& stream : facts.audio)
            rows.push_back({.title = Format("Audio %d: %d Hz, %d channels", stream.streamIndex,
                                            stream.sampleRate, stream.channels),
                            .stream = stream.streamIndex,
                            .channels = stream.channels});
        length = facts.milliseconds;
        if (!facts.video.empty()) pictures.Open(path);
        if (!facts.audio.empty()) sound.ExtractAudioToTempWav(path, SoundRate, SoundChannels);
        player.Open(path, length);
    }
    SetBars();
    return !rows.empty() || !head.empty();
}

CRect StreamStripView::RowRect(int row) const
{
    const int height = Scale(TitleHeight + StripHeight);
    return {0, (row - top) * height, int(ClientRect().right), (row - top + 1) * height};
}

int StreamStripView::RowsInView() const
{
    return std::max(ClientRect().Height() / RowRect(0).Height(), 1);
}

int64_t StreamStripView::TimeAt(int x) const
{
    return std::clamp<int64_t>(start + x * PictureMs / Scale(PictureWidth), 0, length);
}

int StreamStripView::XOf(int64_t milliseconds) const
{
    return int((milliseconds - start) * Scale(PictureWidth) / PictureMs);
}

void StreamStripView::SetBars()
{
    const auto part = [this](int64_t milliseconds) {
        return length > 0 ? int(milliseconds * BarSteps / length) : 0;
    };
    const auto set = [this](int bar, int count, int page, int position) {
        const SCROLLINFO info{sizeof info, SIF_ALL, 0, std::max(count - 1, 0), UINT(page), position};
        SetScrollInfo(*this, bar, &info, TRUE);
    };
    set(SB_HORZ, BarSteps, part(TimeAt(ClientRect().right) - start), part(start));
    set(SB_VERT, int(rows.size()), RowsInView(), top);
    Invalidate();
}

void StreamStripView::ScrollTo(int64_t milliseconds)
{
    const int64_t visible = ClientRect().Width() * PictureMs / Scale(PictureWidth);
    start = std::clamp<int64_t>(milliseconds, 0, std::max<int64_t>(length - visible, 0));
    SetBars();
}

void StreamStripView::SelectRow(int row)
{
    current = std::clamp(row, 0, std::max(int(rows.size()) - 1, 0));
    top = std::clamp(top, std::max(current - RowsInView() + 1, 0), current);
    SetBars();
}

LRESULT StreamStripView::OnHScroll(WPARAM wParam, LPARAM)
{
    const int64_t page = TimeAt(ClientRect().right) - start;
    switch (LOWORD(wParam)) {
    case SB_LINELEFT:
        ScrollTo(start - PictureMs);
        break;
    case SB_LINERIGHT:
        ScrollTo(start + PictureMs);
        break;
    case SB_PAGELEFT:
        ScrollTo(start - page);
        break;
    case SB_PAGERIGHT:
        ScrollTo(start + page);
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        ScrollTo(HIWORD(wParam) * length / BarSteps);
        break;
    }
    return 0;
}

LRESULT StreamStripView::OnVScroll(WPARAM wParam, LPARAM)
{
    const int code = LOWORD(wParam);
    const int next = code == SB_THUMBTRACK || code == SB_THUMBPOSITION ? HIWORD(wParam)
                     : code == SB_LINEUP || code == SB_PAGEUP          ? top - 1
                     : code == SB_LINEDOWN || code == SB_PAGEDOWN      ? top + 1
                                                                       : top;
    top = std::clamp(next, 0, std::max(int(rows.size()) - RowsInView(), 0));
    SetBars();
    return 0;
}

LRESULT StreamStripView::OnKeyDown(WPARAM key, LPARAM)
{
    constexpr std::pair<WPARAM, int> Keys[] = {
        {VK_LEFT, SB_LINELEFT}, {VK_RIGHT, SB_LINERIGHT}, {VK_PRIOR, SB_PAGELEFT}, {VK_NEXT, SB_PAGERIGHT}};
    for (const auto& [scrolling, code] : Keys)
        if (key == scrolling) return OnHScroll(code, 0);
    if (key == VK_HOME || key == VK_END) {
        ScrollTo(key == VK_HOME ? 0 : length);
        return 0;
    }
    if (key == VK_UP || key == VK_DOWN) {
        SelectRow(current + (key == VK_UP ? -1 : 1));
        return 0;
    }
    return Default();
}

void StreamStripView::OnLButtonDown(UINT, CPoint point)
{
    SetFocus(*this);
    const int row = top + point.y / RowRect(0).Height();
    if (row >= int(rows.size())) return;
    SelectRow(row);
    rows[row].markFrom = rows[row].markTo = TimeAt(point.x);
    SetCapture(*this);
}

void StreamStripView::OnMouseMove(UINT, CPoint point)
{
    if (GetCapture() != *this) return;
    rows[current].markTo = TimeAt(point.x);
    Invalidate();
}

void StreamStripView::Play()
{
    if (rows.empty() || player.IsRunning()) return;
    player.SeekTo(start);
    player.TogglePause();
    SetTimer(*this, FollowTimer, FollowPeriod, nullptr);
}

void StreamStripView::Stop()
{
    KillTimer(*this, FollowTimer);
    if (player.IsRunning()) player.TogglePause();
}

void StreamStripView::Follow()
{
    const bool isAtEnd = player.IsComplete();
    ScrollTo(player.GetPosition());
    if (isAtEnd) Stop();
}

void StreamStripView::OnPaint()
{
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), GroundColor);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, TextColor);
    CRect line = RowRect(top);
    for (const CString& text : head) {
        dc.DrawText(text, line, DT_SINGLELINE | DT_NOPREFIX);
        line.top += Scale(TitleHeight);
    }
    for (int i = top; i < int(rows.size()) && RowRect(i).top < ClientRect().bottom; ++i) {
        const Row& row = rows[i];
        CRect place = RowRect(i), band = place;
        place.top = band.bottom = band.top + Scale(TitleHeight);
        dc.FillSolidRect(band, i == current ? CurrentColor : TitleColor);
        dc.DrawText(row.title, band, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        const CRect mark = CRect(XOf(row.markFrom), place.top, XOf(row.markTo), place.bottom).Normalized();
        dc.FillSolidRect(mark.Common(place), MarkColor);
        row.channels ? PaintSound(dc, row, place) : PaintPictures(dc, row, place);
    }
}

void StreamStripView::PaintPictures(const CDC& dc, const Row& row, const CRect& place)
{
    for (int64_t time = start / PictureMs * PictureMs; time < length && XOf(time) < place.right;
         time += PictureMs) {
        CRect picture(XOf(time), place.top, XOf(time + PictureMs), place.bottom - Scale(CaptionHeight));
        const CRect caption(picture.left, picture.bottom, picture.right, place.bottom);
        DrawFitted(dc, pictures.GetFrameAtTime(row.stream, time).get(), picture.Shrunk(2));
        const CString text = Format("%ld %ld.%03lds", std::lround(double(time) * row.frameRate / 1000),
                                    long(time / 1000), long(time % 1000));
        dc.DrawText(text, caption, DT_SINGLELINE | DT_CENTER | DT_NOPREFIX);
    }
}

// Mono is drawn around the middle. In stereo, the upper half is the left channel.
void StreamStripView::PaintSound(const CDC& dc, const Row& row, const CRect& place)
{
    std::vector<int16_t> samples;
    int64_t delivered = 0;
    sound.SeekTo(double(start));
    sound.ReadAudio(row.stream, 1000 * (TimeAt(place.right) - start), samples, delivered);
    const int traces = std::min(row.channels, SoundChannels), height = place.Height() / traces;
    for (int trace = 0; trace < traces; ++trace) {
        const int middle = place.top + height * trace + height / 2;
        const auto yOf = [&](int16_t sample) { return middle - sample * height / 2 / 32768; };
        for (int x = 0; x < place.right; ++x) {
            const auto indexOf = [&](int column) {
                return size_t((TimeAt(column) - start) * SoundRate / 1000) * SoundChannels + trace;
            };
            int16_t low = 0, high = 0;
            for (size_t i = indexOf(x); i < std::min(indexOf(x + 1), samples.size()); i += SoundChannels) {
                low = std::min(low, samples[i]);
                high = std::max(high, samples[i]);
            }
            dc.FillSolidRect(CRect(x, yOf(high), x + 1, yOf(low) + 1), trace ? RightColor : LeftColor);
        }
    }
}
