/*
 * Shows a film in a child window, with the player as the clock. Open reads the facts and the first
 * picture in a job that the user can cancel, then hands the path to the player. While the film
 * runs, a timer calls Fetch, which reads the picture for the player's position in the background
 * and posts it back for OnPaint. The members change only on the window's side; the jobs get copies
 * and a weak pointer.
 */
#include "recorder/tools/avi/filmview.h"

#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/mediareader.h"
#include "recorder/resource.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/stillpicture.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr UINT Timer = 1, TimerPeriod = 30;

// Returns null if the file can't be opened.
std::shared_ptr<FrameReader> OpenPictures(const CString& path)
{
    if (IsRecordingName(path)) return OpenRecording(path);
    const auto reader = std::make_shared<MediaReader>();
    return reader->Open(path) ? reader : nullptr;
}

struct OpenedFilm
{
    int64_t milliseconds = 0;
    std::shared_ptr<FrameReader> pictures; // null if there are none
    std::shared_ptr<Gdiplus::Bitmap> first;
};

// Runs inside the cancellable job, so it gets the size of the view as a value instead of asking
// the window.
OpenedFilm OpenFilm(const CString& path, const CRect& place)
{
    const FileFacts facts = ReadFileFacts(path);
    OpenedFilm film{facts.milliseconds};
    if (!facts.video.empty()) film.pictures = OpenPictures(path);
    if (film.pictures) film.first = ScaleToFit(film.pictures->GetFrameAtTime(-1, 0), place);
    return film;
}

} // namespace

FilmView::FilmView()
{
    OnMessage(WM_TIMER, &FilmView::OnTimer);
    OnMessage(WM_PAINT, &FilmView::OnPaint);
}

bool FilmView::Open(const CString& path, bool withSound)
{
    // The old film goes first, so the view stays empty if opening fails or is cancelled.
    Close();
    std::optional<OpenedFilm> film = AskWithCancel(
        LoadText(IDS_PREPARING), [path, place = ClientRect()] { return OpenFilm(path, place); });
    if (!film || !film->pictures) return false;
    player.Open(path, film->milliseconds, withSound);
    pictures = std::move(film->pictures);
    picture = std::move(film->first);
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
    // TogglePause only switches, so calling it on a running player would pause it.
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
    // Fetch asks the player for its position, so the player must be back at 0 first.
    player.SeekTo(0);
    Fetch();
}

void FilmView::Close()
{
    Pause();
    // Moving the pointer leaves pictures null, so Fetch does nothing until another film is open.
    // The reader is let go in the background, where a slow file can't hold up the dialog.
    MakeBackground<std::shared_ptr<FrameReader>>(std::move(pictures)).reset();
    picture.reset();
    player.Close();
    fetcher = MakeBackground<LatestJob>();
    Invalidate();
}

void FilmView::OnTimer()
{
    player.IsComplete() ? Stop() : Fetch();
}

void FilmView::Fetch()
{
    if (!pictures) return;
    fetcher->Run([this, film = std::weak_ptr(pictures), place = ClientRect(), position = player.GetPosition(),
                  post = Poster()] {
        // The weak pointer lets a job that starts after Close find no film, instead of keeping the
        // file open.
        const std::shared_ptr<FrameReader> reader = film.lock();
        if (!reader) return;
        post([this, film, fetched = ScaleToFit(reader->GetFrameAtTime(-1, position), place)] {
            // Drops a picture that belongs to an earlier film. The test of pictures is needed
            // because after Close both pointers could be null and thus equal. If no picture could
            // be read, the previous one stays.
            if (fetched && pictures && film.lock() == pictures) picture = fetched;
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
