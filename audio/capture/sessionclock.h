// The time of a recording, for all its threads: microseconds since the first frame, without the pauses.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <vector>

// Microseconds that never stand still or go back.
using TimeSource = std::function<int64_t()>;
int64_t SteadyMicroseconds();

constexpr int64_t Second = 1'000'000;

// Computed from the number, so that no error adds up.
inline int64_t TimeOfFrame(int64_t frame, double rate)
{
    return int64_t(frame * Second / rate);
}

class SessionClock
{
public:
    explicit SessionClock(TimeSource source) : source(std::move(source)) {}

    // While it ran: from and to in the time of the source.
    struct Run
    {
        int64_t from, to;
        int64_t position; // of its beginning in the recording
    };
    static constexpr int64_t NoEnd = INT64_MAX;
    // When nobody has looked for this long, the computer has slept: that is a pause.
    static constexpr int64_t LongestGap = 2 * Second;

    void Continue(); // the first one starts it
    void Pause();
    void Advance(int64_t by); // while it stands

    bool IsRunning() const;
    int64_t Now();
    int64_t SourceTime() const { return source(); }
    std::vector<Run> Runs();

private:
    // These need the lock.
    bool HasOpenRun() const { return !runs.empty() && runs.back().to == NoEnd; }
    void Look();

    const TimeSource source;
    mutable std::mutex lock;
    std::vector<Run> runs;
    int64_t lastLook = 0, now = 0;
};
