#include "audio/capture/sessionclock.h"

#include <windows.h>

int64_t SteadyMicroseconds()
{
    LARGE_INTEGER count, perSecond;
    QueryPerformanceCounter(&count);
    QueryPerformanceFrequency(&perSecond);
    return count.QuadPart / perSecond.QuadPart * Second +
           count.QuadPart % perSecond.QuadPart * Second / perSecond.QuadPart;
}

void SessionClock::Look()
{
    const int64_t time = source();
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
