#include <gtest/gtest.h>

#include <windows.h>
#include <commctrl.h>
#include <ole2.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>

#include "framework/crash.h"
#include "framework/gdiplussession.h"
#include "framework/thread.h"

namespace {

// A test that waits for ever ends the program, and the trace says where it stood.
class Watchdog : public testing::EmptyTestEventListener
{
public:
    Watchdog()
    {
        DuplicateHandle(GetCurrentProcess(), GetCurrentThread(), GetCurrentProcess(), &tested, 0, FALSE,
                        DUPLICATE_SAME_ACCESS);
        thread = CThread([this](std::stop_token stop) {
            while (!stop.stop_requested()) {
                Sleep(100);
                const ULONGLONG since = started;
                if (since && GetTickCount64() - since > limit) EndHangingProgram(tested, name);
            }
        });
    }
    void OnTestStart(const testing::TestInfo& test) override
    {
        std::snprintf(name, sizeof name, "%s.%s hangs", test.test_suite_name(), test.name());
        started = GetTickCount64();
    }
    void OnTestEnd(const testing::TestInfo&) override { started = 0; }

private:
    const ULONGLONG limit =
        1000ull * std::atoi(std::getenv("TEST_SECONDS") ? std::getenv("TEST_SECONDS") : "60");
    std::atomic<ULONGLONG> started = 0;
    char name[200] = {};
    HANDLE tested = nullptr;
    CThread thread;
};

} // namespace

int main(int count, char** arguments)
{
    ReportCrashes();
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new Watchdog);
    OleInitialize(nullptr);
    const INITCOMMONCONTROLSEX controls{sizeof controls,
                                        ICC_WIN95_CLASSES | ICC_DATE_CLASSES | ICC_LINK_CLASS};
    InitCommonControlsEx(&controls);
    int result;
    {
        const GdiplusSession gdiplus;
        result = RUN_ALL_TESTS();
    }
    OleUninitialize();
    return result;
}
