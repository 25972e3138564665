#include "tests/support/watchdog.h"

#include <gtest/gtest.h>

#include "framework/crash.h"
#include "framework/handles.h"
#include "framework/text.h"
#include "tests/support/activity.h"

namespace {

constexpr ULONGLONG LongestStandstill = 60'000;
// Processor time during a standstill; a window that only repaints needs less.
constexpr ULONGLONG LeastWork = 1000;

ULONGLONG ProcessorMilliseconds()
{
    FILETIME created, ended, kernel{}, user{};
    GetProcessTimes(GetCurrentProcess(), &created, &ended, &kernel, &user);
    const auto milliseconds = [](const FILETIME& time) {
        return ULARGE_INTEGER{{time.dwLowDateTime, time.dwHighDateTime}}.QuadPart / 10'000;
    };
    return milliseconds(kernel) + milliseconds(user);
}

class Watchdog : public testing::EmptyTestEventListener
{
public:
    Watchdog()
    {
        DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &tested, 0, FALSE,
                        DUPLICATE_SAME_ACCESS);
        // This thread is never joined, so it also ends a program that hangs while it exits.
        CHandle(CreateThread(nullptr, 0, Watch, this, 0, nullptr));
    }
    void OnTestStart(const testing::TestInfo& test) override
    {
        std::snprintf(name, sizeof name, "%s.%s", test.test_suite_name(), test.name());
        NoteActivity();
        started = GetTickCount64();
    }
    void OnTestEnd(const testing::TestInfo&) override { started = 0; }

private:
    static DWORD WINAPI Watch(void* watchdog)
    {
        for (ULONGLONG work = 0;; Sleep(500)) {
            if (const ULONGLONG now = ProcessorMilliseconds(); now - work > LeastWork) {
                work = now;
                NoteActivity();
            }
            static_cast<Watchdog*>(watchdog)->Look();
        }
    }
    void Look()
    {
        const ULONGLONG now = GetTickCount64(), since = started;
        if (!since) return;
        if (now - lastActivity > LongestStandstill) End("stands still");
        if (now - since > longestTest) End("takes too long");
    }
    void End(const char* why) { EndHangingProgram(tested, Format("%s %s", name, why).c_str()); }

    const ULONGLONG longestTest =
        1000ull * std::atoi(std::getenv("TEST_SECONDS") ? std::getenv("TEST_SECONDS") : "600");
    std::atomic<ULONGLONG> started = 0;
    char name[200] = {};
    HANDLE tested = nullptr;
};

} // namespace

void StartWatchdog()
{
    testing::UnitTest::GetInstance()->listeners().Append(new Watchdog);
}
