// Aligns a device's sound with the time of the recording. The device starts with a delay, doesn't know about
// pauses, and its clock runs slightly fast or slow. Filters that hold sound back belong behind it, because it
// would take their delay for that of the device.
#pragma once

#include <optional>
#include <span>

#include "audio/capture/sessionclock.h"
#include "audio/capture/soundsource.h"

class SoundAligner
{
public:
    SoundAligner(int sampleRate, int channels) : sampleRate(sampleRate), channels(channels) {}

    // Both functions return the samples that come next. Add takes the device's next samples and the time of
    // their arrival, according to the clock's source.
    Samples Add(const Samples& samples, int64_t arrival, std::span<const SessionClock::Run> runs);
    // Fills missing sound with silence, up to that time of the recording.
    Samples SilenceUntil(int64_t microseconds);

private:
    int64_t Frames(int64_t microseconds) const { return microseconds * sampleRate / Second; }
    void FollowDevice(int64_t arrival);

    const int sampleRate, channels;
    int64_t received = 0, placed = 0;   // in frames
    std::optional<int64_t> deviceStart; // the time of its first sample, if its clock ran like ours
    struct
    {
        int64_t since = 0;
        std::optional<int64_t> earliestStart;
    } watch;
};
