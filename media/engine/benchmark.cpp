/*
 * Reads the user time and the peak memory of the process from the system and logs them; a duration
 * is the difference of two readings. The times cover all threads, so a step also counts what
 * others compute meanwhile.
 */
#include "media/engine/benchmark.h"

#include "media/engine/log.h"

#ifdef _WIN32
#include <windows.h>

#include <psapi.h>

int64_t UserCpuTime()
{
    FILETIME created, ended, kernel, user;
    if (!GetProcessTimes(GetCurrentProcess(), &created, &ended, &kernel, &user)) return 0;
    // The two halves form a count of 100 ns units: 25,000,000 become 2,500,000 microseconds.
    return (int64_t(user.dwHighDateTime) << 32 | user.dwLowDateTime) / 10;
}

static int64_t PeakKilobytes()
{
    PROCESS_MEMORY_COUNTERS memory{sizeof memory};
    K32GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
    return int64_t(memory.PeakPagefileUsage / 1024);
}
#else
#include <sys/resource.h>

static rusage Usage()
{
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage;
}

int64_t UserCpuTime()
{
    const timeval time = Usage().ru_utime;
    return int64_t(time.tv_sec) * 1000000 + time.tv_usec;
}

static int64_t PeakKilobytes()
{
    return Usage().ru_maxrss;
}
#endif

BenchmarkPoint::~BenchmarkPoint()
{
    // A negative start marks a point that isn't wanted.
    if (startedAt >= 0)
        Log(AV_LOG_INFO, "bench: %8" PRId64 " %s %d.%d\n", UserCpuTime() - startedAt, work, file, stream);
}

void ReportBenchmark(int64_t startedAt)
{
    Log(AV_LOG_INFO, "bench: utime=%0.3fs\n", static_cast<double>(UserCpuTime() - startedAt) / 1e6);
    Log(AV_LOG_INFO, "bench: maxrss=%" PRId64 "kB\n", PeakKilobytes());
}
