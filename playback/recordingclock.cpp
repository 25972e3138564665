#include "playback/recordingclock.h"

#include <algorithm>

bool RecordingClock::Open(const CString& path, const CString& password, int64_t lengthMs)
{
    output.Stop();
    length = lengthMs;
    start = 0;
    isUnreadable = false;
    return document.Open(path, password);
}

void RecordingClock::Set(int64_t milliseconds)
{
    output.Stop();
    start = std::clamp<int64_t>(milliseconds, 0, length);
}

void RecordingClock::Run()
{
    if (output.IsOpen()) return output.Resume();
    // A recording without sound uses a clock that needs no sound card.
    const bool silent = document.Streams().empty();
    output.openDevice = [this, silent](const PcmFormat& format) {
        return silent ? nullptr : openDevice(format);
    };
    output.refillCallback = [this](AudioBlock& block) { return Refill(block); };
    sent = start;
    output.OpenOutput(silent
                          ? PcmFormat{1, 16, 8000}
                          : PcmFormat{document.Streams()[0].channels, 16, document.Streams()[0].sampleRate});
    output.StartStream();
}

int RecordingClock::Refill(AudioBlock& block)
{
    const int64_t piece = std::min<int64_t>(200, length - sent);
    if (piece <= 0) return -1;
    std::vector<int16_t> samples;
    if (!document.GetMixedAudio(sent, piece, samples)) {
        samples.resize(piece * block.sampleRate / 1000 * block.channels);
        isUnreadable = !document.Streams().empty();
    }
    block.SetInterleaved(samples.data(), samples.size() * 2);
    sent += piece;
    return 1;
}

int64_t RecordingClock::Now()
{
    if (!output.IsOpen()) return start;
    return output.IsFinished() ? length : std::min(length, start + int64_t(output.PlayedMilliseconds()));
}
