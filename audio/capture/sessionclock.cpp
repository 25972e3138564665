/*
 * Keeps a recording's time as a list of runs without pauses and sleep. Continue, Pause, Now and
 * Runs take the lock and call Look first, which brings `now` and `lastLook` up to the source's
 * time. SteadyMicroseconds can't miss a sleep of over a second, since it compares two system
 * clocks.
 */
#include "audio/capture/sessionclock.h"

#include <windows.h>
#include <cstdlib>
#include <utility>

#include "common/system/awake.h"

static int64_t CountedMicroseconds()
{
    LARGE_INTEGER count, perSecond;
    QueryPerformanceCounter(&count);
    QueryPerformanceFrequency(&perSecond);
    // Multiplying the whole count by Second would overflow after about 10 days at 10 MHz, so full
    // seconds and the remainder are converted separately.
    return count.QuadPart / perSecond.QuadPart * Second +
           count.QuadPart % perSecond.QuadPart * Second / perSecond.QuadPart;
}

// The exact counter also counts while the computer is asleep. The other clock doesn't, but it is too coarse.
int64_t SteadyMicroseconds()
{
    static std::mutex lock;
    static int64_t asleep = 0, lead = CountedMicroseconds() - int64_t(AwakeMilliseconds()) * 1000;
    const std::lock_guard guard(lock);
    const int64_t counted = CountedMicroseconds();
    const int64_t before = std::exchange(lead, counted - int64_t(AwakeMilliseconds()) * 1000);
    // Smaller changes come from the coarse clock's steps and are ignored.
    if (std::abs(lead - before) > Second) asleep += lead - before;
    return counted - asleep;
}

void SessionClock::Look()
{
    const int64_t time = source();
    // With looks at 5 s and 9 s, the run ends at 5 s and a new one starts at 9 s with the same
    // position, so `now` stands still.
    if (HasOpenRun() && time - lastLook > LongestGap) {
        runs.back().to = lastLook;
        runs.push_back({time, NoEnd, now});
    }
    if (HasOpenRun()) now = runs.back().position + time - runs.back().from;
    lastLook = time;
}

void SessionClock::Continue()
{
    const std::lock_guard guard(lock);
    Look();
    // Without the Look before it, this run would start at an older look and include part of the
    // pause.
    if (!HasOpenRun()) runs.push_back({lastLook, NoEnd, now});
}

void SessionClock::Pause()
{
    const std::lock_guard guard(lock);
    Look();
    if (HasOpenRun()) runs.back().to = lastLook;
}

void SessionClock::Advance(int64_t by)
{
    const std::lock_guard guard(lock);
    if (!HasOpenRun()) now += by;
}

bool SessionClock::IsRunning() const
{
    const std::lock_guard guard(lock);
    return HasOpenRun();
}

int64_t SessionClock::Now()
{
    const std::lock_guard guard(lock);
    Look();
    return now;
}

std::vector<SessionClock::Run> SessionClock::Runs()
{
    const std::lock_guard guard(lock);
    Look();
    return runs;
}
