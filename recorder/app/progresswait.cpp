/*
 * Runs long work on a thread while the caller goes on handling messages. Both sides share
 * ProgressPercent, which the work sets, and ProgressCancelled, which it reads.
 */
#include "recorder/app/progresswait.h"

#include "common/system/progress.h"
#include "common/system/waiting.h"
#include "framework/thread.h"
#include "skin/windows/progressdialog.h"

namespace {
constexpr DWORD Moment = 250;
}

void WaitWithProgress(HWND owner, HANDLE worker, const CString& message, bool showCancel)
{
    // An owner that was already disabled stays so at the end.
    const bool wasDisabled = EnableWindow(owner, FALSE);
    ProgressDialog window(owner);
    if (!WaitForHandleWithMessages(worker, Moment)) {
        window.message = message;
        window.showCancel = showCancel;
        if (window.Create()) window.ShowProgress(false, false);
        WaitForHandleWithMessages(worker);
    }
    ProgressPercent = 100;
    EnableWindow(owner, !wasDisabled);
}

bool RunWithProgress(HWND owner, const CString& message, const LongWork& work)
{
    ProgressPercent = ProgressCancelled = 0;
    bool isDone = false;
    const CThread worker([&](std::stop_token) {
        isDone = work([](double part) {
            // Half of the work gives 49. WaitWithProgress sets 100 once the thread has ended.
            ProgressPercent = int(99 * part);
            return !ProgressCancelled;
        });
    });
    WaitWithProgress(owner, worker.Handle(), message, true);
    return isDone;
}
