// The time of a recording for all its threads, in microseconds since the first frame and without pauses.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

// Returns microseconds that always increase.
using TimeSource = std::function<int64_t()>;
// Doesn't include the time during which the computer was asleep.
int64_t SteadyMicroseconds();

constexpr int64_t Second = 1'000'000;

// Calculates the time from the frame number, so that rounding errors don't add up.
inline int64_t TimeOfFrame(int64_t frame, double rate)
{
    return int64_t(frame * Second / rate);
}

class SessionClock
{
public:
    explicit SessionClock(TimeSource source) : source(std::move(source)) {}

    // A period without pauses, in the time of the source.
    struct Run
    {
        int64_t from, to;
        int64_t position; // of its start within the recording
    };
    static constexpr int64_t NoEnd = INT64_MAX;
    // If the clock wasn't read for this long, the computer was asleep. That counts as a pause.
    static constexpr int64_t LongestGap = 2 * Second;

    void Continue(); // also starts the clock
    void Pause();
    void Advance(int64_t by); // only during a pause

    bool IsRunning() const;
    int64_t Now();
    int64_t SourceTime() const { return source(); }
    std::vector<Run> Runs();

private:
    // Hold the lock when you call these.
    bool HasOpenRun() const { return !runs.empty() && runs.back().to == NoEnd; }
    void Look();

    const TimeSource source;
    mutable std::mutex lock;
    std::vector<Run> runs;
    int64_t lastLook = 0, now = 0;
};
