#include "playback/recordingclock.h"

#include <algorithm>

void RecordingClock::Open(std::unique_ptr<RecordingDocument> document, int64_t lengthMs)
{
    Set(0);
    sound = std::make_shared<Sound>();
    sound->document = std::move(document);
    sound->length = lengthMs;
}

void RecordingClock::Set(int64_t milliseconds)
{
    if (output->IsOpen()) {
        output->SignalStop();
        output = MakeBackground<WaveOutput>();
    }
    start = std::clamp<int64_t>(milliseconds, 0, sound->length);
}

void RecordingClock::Run()
{
    if (output->IsOpen()) return output->Resume();
    // A recording without sound uses a clock that needs no sound card.
    PcmFormat format{1, 16, 8000};
    if (HasSound()) {
        const AudioStreamInfo& stream = sound->document->Streams()[0];
        format = {stream.channels, 16, stream.sampleRate};
        output->openDevice = openDevice;
    } else {
        output->openDevice = [](const PcmFormat&) { return nullptr; };
    }
    output->refillCallback = [sound = sound, sent = start](AudioBlock& block) mutable {
        return sound->Refill(block, sent);
    };
    output->OpenOutput(format);
    output->StartStream();
}

int RecordingClock::Sound::Refill(AudioBlock& block, int64_t& sent)
{
    const int64_t piece = std::min<int64_t>(200, length - sent);
    if (piece <= 0) return -1;
    std::vector<int16_t> samples;
    const std::lock_guard guard(lock);
    if (!document->GetMixedAudio(sent, piece, samples)) {
        samples.resize(piece * block.sampleRate / 1000 * block.channels);
        isUnreadable = !document->Streams().empty();
    }
    block.SetInterleaved(samples.data(), samples.size() * 2);
    sent += piece;
    return 1;
}

int64_t RecordingClock::Now()
{
    if (!output->IsOpen()) return start;
    return output->IsFinished() ? sound->length
                                : std::min(sound->length, start + int64_t(output->PlayedMilliseconds()));
}
