#include "audio/capture/soundaligner.h"

#include <algorithm>

namespace {
// Corrections are audible, so small errors aren't corrected.
constexpr int64_t Tolerance = 20'000;
// No device delays its samples longer than this.
constexpr int64_t LongestDelay = 3 * Second;
} // namespace

// Samples may arrive late, but never early. So an earlier start is accepted immediately, and a later one only
// if all blocks of a second confirm it.
void SoundAligner::FollowDevice(int64_t arrival)
{
    const int64_t start = arrival - received * Second / sampleRate;
    if (!deviceStart || start < *deviceStart - Tolerance || start > *deviceStart + LongestDelay)
        deviceStart = start;
    if (!watch.earliestStart) watch.since = arrival;
    watch.earliestStart = std::min(watch.earliestStart.value_or(start), start);
    if (arrival - watch.since < Second) return;
    if (*watch.earliestStart > *deviceStart + Tolerance) deviceStart = watch.earliestStart;
    watch.earliestStart.reset();
}

Samples SoundAligner::Add(const Samples& samples, int64_t arrival, std::span<const SessionClock::Run> runs)
{
    const int64_t first = received;
    received += samples.size() / channels;
    FollowDevice(arrival);

    Samples result;
    for (const SessionClock::Run& run : runs) {
        // Counted in frames since the start of the device.
        const int64_t runBegin = Frames(run.from - *deviceStart);
        const int64_t shift = Frames(run.position) - runBegin;
        const int64_t begin = std::max({first, runBegin, placed - shift});
        const int64_t end =
            run.to == SessionClock::NoEnd ? received : std::min(received, Frames(run.to - *deviceStart));
        if (begin >= end) continue;
        result.resize(result.size() + (begin + shift - placed) * channels);
        result.insert(result.end(), samples.begin() + (begin - first) * channels,
                      samples.begin() + (end - first) * channels);
        placed = end + shift;
    }
    return result;
}

Samples SoundAligner::SilenceUntil(int64_t microseconds)
{
    const int64_t missing = std::max<int64_t>(Frames(microseconds) - placed, 0);
    placed += missing;
    // The device has lost as much sound, so its next samples belong to the time at which they arrive.
    deviceStart.reset();
    watch.earliestStart.reset();
    return Samples(missing * channels);
}
