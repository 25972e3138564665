/*
 * Checks that waiting for a missing source doesn't count the time in which the computer slept, by
 * replacing the performance counter with one that can jump ahead.
 */
#include "editor/render/sourcefaults.h"

#include <gtest/gtest.h>
#include <atomic>

#include "framework/file.h"
#include "framework/thread.h"
#include "tests/support/folder.h"
#include "tests/support/libraryimports.h"

namespace {

decltype(&QueryPerformanceCounter) systemCounter;
// Atomic because the laptop thread sets it while another thread may be reading the counter.
std::atomic<int64_t> secondsAsleep = 0;

BOOL WINAPI CountTimeAsleep(LARGE_INTEGER* count)
{
    LARGE_INTEGER perSecond;
    QueryPerformanceFrequency(&perSecond);
    const BOOL isCounted = systemCounter(count);
    count->QuadPart += secondsAsleep * perSecond.QuadPart;
    return isCounted;
}

} // namespace

// The user closes the laptop, and its network drive is only connected again some time after it wakes up.
TEST(SourceFaults, AProductionWaitsForItsSourceAfterASleep)
{
    const TestFolder folder;
    const CString path = folder.path + "\\film.mp4";
    systemCounter = &QueryPerformanceCounter;
    ASSERT_TRUE(ReplaceImports(nullptr, systemCounter, &CountTimeAsleep));
    {
        const CThread laptop([&](std::stop_token) {
            Sleep(500);
            secondsAsleep = 8 * 3600;
            Sleep(1000);
            EXPECT_TRUE(ReplaceWholeFile(path, "film"));
        });
        // The file is there after about 1.5 s, but by then the counter has also jumped by 8 hours,
        // far more than these 30 s.
        const SourceFaults faults(std::chrono::seconds(30));
        EXPECT_TRUE(SourceReopening().Try(faults, path, {}, [&] { return CanBeRead(path); }));
    }
    ReplaceImports(nullptr, &CountTimeAsleep, systemCounter);
}
