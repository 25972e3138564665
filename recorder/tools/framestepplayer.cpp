#include "recorder/tools/framestepplayer.h"

#include "audio/filmsoundreader.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "recfile/recordingdocument.h"
#include "recorder/resource.h"
#include "skin/windows/askwithcancel.h"

namespace {
constexpr PcmFormat SoundFormat = FilmSoundReader::Format;
constexpr int64_t PieceMs = 100;

using Samples = std::vector<int16_t>;

using SoundReader = std::function<void(int64_t position, Samples& samples)>;

// Returns a function that reads the sound, or an empty one if there is none.
SoundReader OpenSound(const CString& path)
{
    if (IsRecordingName(path)) {
        const auto document = std::make_shared<RecordingDocument>();
        document->outputRate = SoundFormat.sampleRate;
        document->outputChannels = SoundFormat.channels;
        if (!document->Open(path) || document->Streams().empty()) return nullptr;
        return
            [=](int64_t position, Samples& samples) { document->GetMixedAudio(position, PieceMs, samples); };
    }
    const auto film = std::make_shared<FilmSoundReader>();
    if (!film->Open(path)) return nullptr;
    return [=](int64_t position, Samples& samples) { samples = film->Read(position, PieceMs); };
}

} // namespace

// After seeking, the thread of the previous output may still be reading.
struct FrameStepPlayer::Sound
{
    std::mutex lock;
    SoundReader read;
};

void FrameStepPlayer::Open(const CString& path, int64_t lengthMs, bool withSound)
{
    Close();
    length = lengthMs;
    if (!withSound) return;
    sound = AskWithCancel(LoadText(IDS_PREPARING), [=] {
                const auto opened = std::make_shared<Sound>();
                opened->read = OpenSound(path);
                return opened->read ? opened : nullptr;
            }).value_or(nullptr);
}

void FrameStepPlayer::Close()
{
    output.Stop();
    sound.reset();
    length = start = 0;
    awake.reset();
}

void FrameStepPlayer::TogglePause()
{
    IsRunning() ? awake.reset() : void(awake.emplace(StayAwake::Pictures));
    IsRunning() && !output.IsStarted() ? Start() : output.SetPaused(!IsRunning());
}

// If the sound is shorter than the file, silence follows. For a file without sound, no device is used,
// because it would only delay the clock.
void FrameStepPlayer::Start()
{
    const decltype(openDevice) noDevice = [](const PcmFormat&) { return nullptr; };
    const auto refill = [sound = sound, length = length, position = start](AudioBlock& block) mutable {
        const int64_t piece = std::min(PieceMs, length - position);
        if (piece <= 0) return -1;
        Samples samples;
        if (sound) {
            const std::lock_guard guard(sound->lock);
            sound->read(position, samples);
        }
        samples.resize(size_t(SoundFormat.sampleRate * piece / 1000 * SoundFormat.channels));
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        position += piece;
        return 1;
    };
    output.Start(SoundFormat, refill, sound ? openDevice : noDevice);
}

void FrameStepPlayer::SeekTo(int64_t position)
{
    output.Stop();
    start = std::clamp<int64_t>(position, 0, length);
    if (IsRunning()) Start();
}

int64_t FrameStepPlayer::GetPosition()
{
    WaveOutput* const playing = output.Playing();
    if (!playing) return start;
    const int64_t played = start + int64_t(playing->PlayedMilliseconds());
    return playing->IsFinished() ? length : std::min(length, played);
}
