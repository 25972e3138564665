#include "skin/windows/askwithcancel.h"

#include <algorithm>

#include "framework/app.h"
#include "framework/inputpause.h"

namespace {

constexpr DWORD Glance = 50, Moment = 1000;

// The windows repaint and react. Functions from CWnd::Post wait, because they could change what the caller
// works on. Returns true when the handle is signalled, and false after the timeout or Cancel.
bool WaitFor(HANDLE end, DWORD milliseconds, const JobProgress& job)
{
    const ULONGLONG start = GetTickCount64();
    std::optional<int> quitCode;
    DWORD reason = WAIT_TIMEOUT;
    for (DWORD left = milliseconds; left > 0 && !job.isCancelled;) {
        MSG message;
        const bool hasMessage = PeekMessageW(&message, nullptr, 0, WM_USER - 1, PM_REMOVE);
        if (hasMessage && message.message == WM_QUIT)
            quitCode = int(message.wParam);
        else if (hasMessage)
            CWinApp::DeliverMessage(message);
        reason = MsgWaitForMultipleObjects(1, &end, FALSE, hasMessage ? 0 : left, QS_ALLINPUT);
        if (reason != WAIT_TIMEOUT && reason != WAIT_OBJECT_0 + 1) break;
        if (milliseconds != INFINITE)
            left = milliseconds - DWORD(std::min<ULONGLONG>(GetTickCount64() - start, milliseconds));
    }
    if (quitCode) PostQuitMessage(*quitCode);
    return reason != WAIT_TIMEOUT && reason != WAIT_OBJECT_0 + 1;
}

} // namespace

bool WaitOrCancel(HANDLE end, const CString& message)
{
    // Most answers come at once. Then the user's clicks and drags aren't interrupted.
    if (WaitForSingleObject(end, Glance) == WAIT_OBJECT_0) return true;
    const HWND owner = CWinApp::OwnerForDialogs();
    ProgressDialog window(owner);
    // Ends before the window closes, or Windows would activate another program.
    const InputPause pause(owner);
    window.message = message;
    window.showCancel = true;
    window.job->percent = -1;
    bool hasEnded = WaitFor(end, Moment, *window.job);
    if (!hasEnded) {
        if (window.Create()) window.ShowProgress(false, false);
        hasEnded = WaitFor(end, INFINITE, *window.job);
    }
    return hasEnded;
}
