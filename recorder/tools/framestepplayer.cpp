#include "recorder/tools/framestepplayer.h"

#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/mediareader.h"
#include "recfile/recordingdocument.h"
#include "recorder/resource.h"
#include "skin/windows/askwithcancel.h"

namespace {
constexpr PcmFormat SoundFormat{2, 16, 44100};
constexpr int64_t PieceMs = 100;

using Samples = std::vector<int16_t>;

// Returns a function that reads the sound, or an empty one if there is none.
std::function<void(int64_t position, Samples& samples)> OpenSound(const CString& path)
{
    if (IsRecordingName(path)) {
        const auto document = std::make_shared<RecordingDocument>();
        document->outputRate = SoundFormat.sampleRate;
        document->outputChannels = SoundFormat.channels;
        if (!document->Open(path) || document->Streams().empty()) return nullptr;
        return
            [=](int64_t position, Samples& samples) { document->GetMixedAudio(position, PieceMs, samples); };
    }
    const auto film = std::make_shared<MediaReader>();
    if (!film->ExtractAudioToTempWav(path, SoundFormat.sampleRate, SoundFormat.channels)) return nullptr;
    return [=, next = int64_t(0)](int64_t position, Samples& samples) mutable {
        if (position != next) film->SeekTo(double(position));
        next = position + PieceMs;
        int64_t delivered = 0;
        film->ReadAudio(-1, 1000 * PieceMs, samples, delivered);
    };
}

} // namespace

void FrameStepPlayer::Open(const CString& path, int64_t lengthMs)
{
    Close();
    length = lengthMs;
    read = AskWithCancel(LoadText(IDS_PREPARING), [=] { return OpenSound(path); }).value_or(nullptr);
}

void FrameStepPlayer::Close()
{
    output.Stop();
    output.refillCallback = {};
    read = {};
    length = start = 0;
    isRunning = false;
}

void FrameStepPlayer::TogglePause()
{
    isRunning = !isRunning;
    if (!isRunning)
        output.Pause();
    else
        output.IsOpen() ? output.Resume() : Start();
}

// If the sound is shorter than the file, silence follows. For a file without sound, no device is used,
// because it would only delay the clock.
void FrameStepPlayer::Start()
{
    output.openDevice = [this](const PcmFormat& format) { return read ? OpenSoundCard(format) : nullptr; };
    output.refillCallback = [this, position = start.load()](AudioBlock& block) mutable {
        const int64_t piece = std::min(PieceMs, length - position);
        if (piece <= 0) return -1;
        Samples samples;
        if (read) read(position, samples);
        samples.resize(size_t(SoundFormat.sampleRate * piece / 1000 * SoundFormat.channels));
        block.SetInterleaved(samples.data(), std::span(samples).size_bytes());
        position += piece;
        return 1;
    };
    output.OpenOutput(SoundFormat);
    output.StartStream();
}

void FrameStepPlayer::SeekTo(int64_t position)
{
    output.Stop();
    start = std::clamp<int64_t>(position, 0, length);
    if (isRunning) Start();
}

int64_t FrameStepPlayer::GetPosition()
{
    if (!output.IsOpen()) return start;
    const int64_t played = start + int64_t(output.PlayedMilliseconds());
    return output.IsFinished() ? length.load() : std::min(length.load(), played);
}
