#include "skin/windows/askwithcancel.h"

#include "common/system/waiting.h"
#include "framework/app.h"
#include "framework/inputpause.h"

namespace {

constexpr DWORD Moment = 1000;

// The windows repaint and react. Functions from CWnd::Post wait, because they could change what the caller
// works on. Returns false if the user cancels before the handle is signalled.
bool WaitForEndOrCancel(HANDLE end, const JobProgress& job)
{
    std::optional<int> quitCode;
    DWORD reason = WAIT_TIMEOUT;
    while (!job.isCancelled && (reason == WAIT_TIMEOUT || reason == WAIT_OBJECT_0 + 1)) {
        MSG message;
        const bool hasMessage = PeekMessageW(&message, nullptr, 0, WM_USER - 1, PM_REMOVE);
        if (hasMessage && message.message == WM_QUIT)
            quitCode = int(message.wParam);
        else if (hasMessage)
            CWinApp::DeliverMessage(message);
        reason = MsgWaitForMultipleObjects(1, &end, FALSE, hasMessage ? 0 : INFINITE, QS_ALLINPUT);
    }
    if (quitCode) PostQuitMessage(*quitCode);
    return reason != WAIT_TIMEOUT && reason != WAIT_OBJECT_0 + 1;
}

} // namespace

bool WaitOrCancel(HANDLE end, const CString& message)
{
    if (WaitWhilePainting(end, Moment)) return true;
    ProgressDialog window(CWinApp::OwnerForDialogs());
    // Ends before the window closes, or Windows would activate another program.
    const InputPause pause;
    window.message = message;
    window.showCancel = true;
    window.job->percent = -1;
    if (window.Create()) window.ShowProgress(false, false);
    return WaitForEndOrCancel(end, *window.job);
}
