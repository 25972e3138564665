#include "playback/recordingclock.h"

#include <algorithm>

// A simple voice must not decide how good the music is. It comes first, and music needs no more than this
// rate.
static void ChooseFormat(RecordingDocument& document)
{
    constexpr int goodRate = 44100;
    for (const AudioStreamInfo& stream : document.Streams()) {
        const int rate = document.outputRate ? std::min(int(stream.sampleRate), goodRate) : stream.sampleRate;
        document.outputRate = std::max(document.outputRate, rate);
        document.outputChannels = std::max(document.outputChannels, int(stream.channels));
    }
}

void RecordingClock::Open(std::unique_ptr<RecordingDocument> document, int64_t lengthMs)
{
    Set(0);
    sound = std::make_shared<Sound>();
    if (document) ChooseFormat(*document);
    sound->document = std::move(document);
    sound->length = lengthMs;
}

void RecordingClock::Set(int64_t milliseconds)
{
    output.Stop();
    start = std::clamp<int64_t>(milliseconds, 0, sound->length);
}

PcmFormat RecordingClock::SoundFormat() const
{
    if (!HasSound()) return {1, 16, 8000};
    return {sound->document->outputChannels, 16, sound->document->outputRate};
}

void RecordingClock::Run()
{
    if (output.IsStarted()) {
        output.SetPaused(false);
        if (!LacksDevice()) return;
        Set(Now()); // The viewer may have connected one.
    }
    // A recording without sound uses a clock that needs no sound card.
    decltype(openDevice) open = [](const PcmFormat&) { return nullptr; };
    if (HasSound()) open = openDevice;
    const auto refill = [sound = sound, sent = start](AudioBlock& block) mutable {
        return sound->Refill(block, sent);
    };
    output.Start(SoundFormat(), refill, open);
}

int RecordingClock::Sound::Refill(AudioBlock& block, int64_t& sent)
{
    const int64_t piece = std::min<int64_t>(200, length - sent);
    if (piece <= 0) return -1;
    std::vector<int16_t> samples;
    const std::lock_guard guard(lock);
    if (!document->GetMixedAudio(sent, piece, samples)) {
        samples.resize(piece * block.sampleRate / 1000 * block.channels);
        isFileLost = document->HasLostFile();
        // Uncompressed sound needs no decoder, so its cause is the file.
        isUnreadable = std::ranges::any_of(
            document->Streams(), [](const AudioStreamInfo& stream) { return stream.codecKind != PcmSound; });
    }
    block.SetInterleaved(samples.data(), samples.size() * 2);
    sent += piece;
    return 1;
}

int64_t RecordingClock::Now()
{
    WaveOutput* const playing = output.Playing();
    if (!playing) return start;
    return playing->IsFinished() ? sound->length
                                 : std::min(sound->length, start + int64_t(playing->PlayedMilliseconds()));
}
