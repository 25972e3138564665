// Lays a device's sound onto the time of the recording. The device starts when it likes, knows no pauses, and
// has a clock of its own that runs a little fast or slow.
#pragma once

#include <optional>
#include <span>

#include "audio/capture/sessionclock.h"
#include "audio/capture/soundsource.h"

class SoundAligner
{
public:
    SoundAligner(int sampleRate, int channels) : sampleRate(sampleRate), channels(channels) {}

    // Both return what follows the samples that were returned before.
    // The device's next samples, and when they arrived by the clock's source.
    Samples Add(const Samples& samples, int64_t arrival, std::span<const SessionClock::Run> runs);
    // For want of them, up to that time of the recording.
    Samples SilenceUntil(int64_t microseconds);

private:
    int64_t Frames(int64_t microseconds) const { return microseconds * sampleRate / Second; }
    void FollowDevice(int64_t arrival);

    const int sampleRate, channels;
    int64_t received = 0, placed = 0;   // frames
    std::optional<int64_t> deviceStart; // when its first sample was taken, were its clock like ours
    struct
    {
        int64_t since = 0;
        std::optional<int64_t> earliestStart;
    } watch;
};
