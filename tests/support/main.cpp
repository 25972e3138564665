/*
 * Prepares the process for the tests, runs them and returns GoogleTest's result as the exit code.
 * Crash reports, the result log and the watchdog are started before OLE, the common controls and
 * GDI+.
 */
#include <gtest/gtest.h>

#include <windows.h>
#include <commctrl.h>
#include <ole2.h>

#include "framework/crash.h"
#include "framework/gdiplussession.h"
#include "framework/thread.h"
#include "tests/support/resultlog.h"
#include "tests/support/watchdog.h"

int main(int count, char** arguments)
{
    ReportCrashes();
    testing::InitGoogleTest(&count, arguments);
    StartResultLog();
    StartWatchdog();
    OleInitialize(nullptr);
    const INITCOMMONCONTROLSEX controls{sizeof controls,
                                        ICC_WIN95_CLASSES | ICC_DATE_CLASSES | ICC_LINK_CLASS};
    InitCommonControlsEx(&controls);
    int result;
    {
        const GdiplusSession gdiplus;
        result = RUN_ALL_TESTS();
        // This runs while GDI+ still exists, because the session ends with the block, which in
        // turn comes before OleUninitialize.
        CThread::JoinReleased(30'000);
    }
    OleUninitialize();
    return result;
}
