#include "common/system/awake.h"

#include <atomic>

namespace {

std::atomic<int> jobs = 0;

// Older versions of Windows don't know this setting and have no such limits. Windows 10 only knows that of
// the speed, and refuses both together.
void AllowThrottling(bool allow)
{
    constexpr ULONG Speed = PROCESS_POWER_THROTTLING_EXECUTION_SPEED,
                    Timers = PROCESS_POWER_THROTTLING_IGNORE_TIMER_RESOLUTION;
    for (const ULONG limits : {Speed | Timers, Speed}) {
        // Without a control mask, Windows decides.
        PROCESS_POWER_THROTTLING_STATE state{PROCESS_POWER_THROTTLING_CURRENT_VERSION, allow ? 0 : limits, 0};
        if (SetProcessInformation(GetCurrentProcess(), ProcessPowerThrottling, &state, sizeof state)) return;
    }
}

} // namespace

ULONGLONG AwakeMilliseconds()
{
    ULONGLONG hundredNanoseconds = 0;
    QueryUnbiasedInterruptTime(&hundredNanoseconds);
    return hundredNanoseconds / 10'000;
}

LongJob::LongJob(StayAwake::Need need, const char* reason) : awake(need)
{
    if (reason) work.emplace(reason);
    if (jobs++ == 0) AllowThrottling(false);
}

LongJob::~LongJob()
{
    if (--jobs == 0) AllowThrottling(true);
}
