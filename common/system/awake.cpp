#include "common/system/awake.h"

#include <atomic>

namespace {

std::atomic<int> jobs = 0;

// Older versions of Windows don't know this setting and have no such limits.
void AllowThrottling(bool allow)
{
    constexpr ULONG both =
        PROCESS_POWER_THROTTLING_EXECUTION_SPEED | PROCESS_POWER_THROTTLING_IGNORE_TIMER_RESOLUTION;
    // Without a control mask, Windows decides.
    PROCESS_POWER_THROTTLING_STATE state{PROCESS_POWER_THROTTLING_CURRENT_VERSION, allow ? 0 : both, 0};
    SetProcessInformation(GetCurrentProcess(), ProcessPowerThrottling, &state, sizeof state);
}

} // namespace

LongJob::LongJob(StayAwake::Need need, const char* reason) : awake(need)
{
    if (reason) work.emplace(reason);
    if (jobs++ == 0) AllowThrottling(false);
}

LongJob::~LongJob()
{
    if (--jobs == 0) AllowThrottling(true);
}
