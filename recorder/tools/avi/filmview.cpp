#include "recorder/tools/avi/filmview.h"

#include "media/mediareader.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/stillpicture.h"

namespace {

constexpr UINT Timer = 1, TimerPeriod = 30;
constexpr PcmFormat SoundFormat{2, 16, 44100};
constexpr int64_t BlockMilliseconds = 100;

} // namespace

FilmView::FilmView()
{
    OnMessage(WM_TIMER, &FilmView::OnTimer);
    OnMessage(WM_PAINT, &FilmView::OnPaint);
}

bool FilmView::Play(const CString& path)
{
    Close();
    const FileFacts facts = ReadFileFacts(path);
    const auto reader = std::make_shared<MediaReader>();
    if (facts.video.empty() || !reader->Open(path)) return false;
    pictures = reader;
    PlaySound(path, facts.milliseconds);
    SetTimer(*this, Timer, TimerPeriod, nullptr);
    return true;
}

// Silence fills what the film is longer than its sound.
void FilmView::PlaySound(const CString& path, int64_t milliseconds)
{
    const auto reader = std::make_shared<MediaReader>();
    const bool hasSound = reader->ExtractAudioToTempWav(path, SoundFormat.sampleRate, SoundFormat.channels);
    sound.refillCallback = [=, left = milliseconds](AudioBlock& block) mutable {
        if (left <= 0) return -1;
        left -= BlockMilliseconds;
        std::vector<int16_t> samples;
        int64_t delivered = 0;
        if (hasSound) reader->ReadAudio(-1, 1000 * BlockMilliseconds, samples, delivered);
        samples.resize(SoundFormat.sampleRate * BlockMilliseconds / 1000 * SoundFormat.channels);
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        return 1;
    };
    sound.OpenOutput(SoundFormat);
    sound.StartStream();
}

void FilmView::Stop()
{
    KillTimer(*this, Timer);
    sound.Stop();
    sound.refillCallback = {};
    Fetch(0);
}

void FilmView::Close()
{
    pictures.reset();
    picture.reset();
    Stop();
    fetcher.Stop();
    Invalidate();
}

void FilmView::OnTimer()
{
    sound.IsFinished() ? Stop() : Fetch(int64_t(sound.PlayedMilliseconds()));
}

void FilmView::Fetch(int64_t milliseconds)
{
    if (!pictures) return;
    fetcher.Run([this, milliseconds, film = std::weak_ptr(pictures), place = ClientRect()] {
        const std::shared_ptr<MediaReader> reader = film.lock();
        if (!reader) return;
        Post([this, film, fetched = ScaleToFit(reader->GetFrameAtTime(-1, milliseconds), place)] {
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
