#include "recorder/tools/avi/filmview.h"

#include "media/framegrabs.h"
#include "media/mediareader.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/stillpicture.h"

namespace {

constexpr UINT Timer = 1, TimerPeriod = 30;

std::shared_ptr<FrameReader> OpenPictures(const CString& path)
{
    if (IsRecordingName(path)) return OpenRecording(path);
    const auto reader = std::make_shared<MediaReader>();
    return reader->Open(path) ? reader : nullptr;
}

} // namespace

FilmView::FilmView()
{
    OnMessage(WM_TIMER, &FilmView::OnTimer);
    OnMessage(WM_PAINT, &FilmView::OnPaint);
}

bool FilmView::Open(const CString& path)
{
    Close();
    const FileFacts facts = ReadFileFacts(path);
    if (facts.video.empty() || !(pictures = OpenPictures(path))) return false;
    player.Open(path, facts.milliseconds);
    picture = ScaleToFit(pictures->GetFrameAtTime(-1, 0), ClientRect());
    Invalidate();
    return true;
}

bool FilmView::Play(const CString& path)
{
    if (!Open(path)) return false;
    Run();
    return true;
}

void FilmView::Run(int64_t milliseconds)
{
    if (!pictures) return;
    player.SeekTo(milliseconds);
    if (!player.IsRunning()) player.TogglePause();
    SetTimer(*this, Timer, TimerPeriod, nullptr);
}

void FilmView::Pause()
{
    if (player.IsRunning()) player.TogglePause();
    KillTimer(*this, Timer);
}

void FilmView::Stop()
{
    Pause();
    player.SeekTo(0);
    Fetch();
}

void FilmView::Close()
{
    Pause();
    pictures.reset();
    picture.reset();
    player.Close();
    fetcher.Stop();
    Invalidate();
}

void FilmView::OnTimer()
{
    player.IsComplete() ? Stop() : Fetch();
}

// The position is read when the work begins, because it may have waited for the previous picture.
void FilmView::Fetch()
{
    if (!pictures) return;
    fetcher.Run([this, film = std::weak_ptr(pictures), place = ClientRect()] {
        const std::shared_ptr<FrameReader> reader = film.lock();
        if (!reader) return;
        Post([this, film, fetched = ScaleToFit(reader->GetFrameAtTime(-1, player.GetPosition()), place)] {
            if (fetched && !film.expired()) picture = fetched;
            Invalidate();
        });
    });
}

void FilmView::OnPaint()
{
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), RGB(0, 0, 0));
    DrawFitted(dc, picture.get(), ClientRect());
}
