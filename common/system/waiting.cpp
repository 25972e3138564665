#include "common/system/waiting.h"

#include <algorithm>
#include <optional>

#include "framework/app.h"
#include "framework/wnd.h"

namespace {

DWORD TimeLeft(ULONGLONG start, DWORD milliseconds)
{
    if (milliseconds == INFINITE) return INFINITE;
    return milliseconds - DWORD(std::min<ULONGLONG>(GetTickCount64() - start, milliseconds));
}

// Processes the thread's messages, and repeats WM_QUIT at the end for the outer message loops.
class MessageWait
{
public:
    MessageWait() = default;
    MessageWait(const MessageWait&) = delete;
    ~MessageWait()
    {
        if (quitCode) PostQuitMessage(*quitCode);
    }

    // Returns what WaitForSingleObject would return. A null handle is never signalled.
    DWORD For(HANDLE handle, DWORD milliseconds)
    {
        const ULONGLONG start = GetTickCount64();
        const DWORD count = handle ? 1 : 0;
        for (;;) {
            const bool handled = HandleMessage();
            const DWORD left = TimeLeft(start, milliseconds);
            // The handle is checked after every message, because some queues never become empty.
            const DWORD reason =
                MsgWaitForMultipleObjects(count, &handle, FALSE, handled ? 0 : left, QS_ALLINPUT);
            if (reason != WAIT_TIMEOUT && reason != WAIT_OBJECT_0 + count) return reason;
            if (left == 0) return WAIT_TIMEOUT;
        }
    }

private:
    bool HandleMessage()
    {
        MSG message{};
        const auto take = [&](UINT first, UINT last) {
            return PeekMessageW(&message, nullptr, first, last, PM_REMOVE);
        };
        // Takes turns, so that neither kind of message blocks the other one.
        const bool called = take(CWnd::WM_RUN_CALLS, CWnd::WM_RUN_CALLS) && message.message != WM_QUIT;
        if (called) DispatchMessageW(&message);
        if (message.message != WM_QUIT && !take(0, WM_USER - 1)) return called;
        if (message.message == WM_QUIT)
            quitCode = int(message.wParam);
        else
            CWinApp::DeliverMessage(message);
        return true;
    }

    std::optional<int> quitCode;
};

} // namespace

bool WaitWithMessages(const std::function<bool()>& condition, DWORD milliseconds)
{
    const ULONGLONG start = GetTickCount64();
    MessageWait wait;
    // Also processes messages if the timeout is 0, since callers may repeat the call in a loop.
    for (DWORD pause = 0;;) {
        wait.For(nullptr, pause);
        if (condition()) return true;
        const DWORD left = TimeLeft(start, milliseconds);
        if (left == 0) return false;
        pause = std::min<DWORD>(left, 50);
    }
}

void PauseWithMessages(DWORD milliseconds)
{
    WaitWithMessages([] { return false; }, milliseconds);
}

bool WaitForHandleWithMessages(HANDLE handle, DWORD milliseconds)
{
    if (!handle) return false;
    const DWORD reason = MessageWait().For(handle, milliseconds);
    return reason != WAIT_TIMEOUT && reason != WAIT_FAILED;
}

bool WaitWhilePainting(HANDLE handle, DWORD milliseconds)
{
    constexpr DWORD LongestSilence = 1000; // Windows says that a program hangs if it looks for no messages.
    const ULONGLONG start = GetTickCount64();
    for (;;) {
        // This also answers the messages that other threads send.
        MSG message;
        const bool paints =
            PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE | PM_QS_PAINT | PM_QS_SENDMESSAGE);
        if (paints) DispatchMessageW(&message);
        const DWORD left = TimeLeft(start, milliseconds);
        const DWORD reason = MsgWaitForMultipleObjects(
            1, &handle, FALSE, paints ? 0 : std::min(left, LongestSilence), QS_PAINT | QS_SENDMESSAGE);
        if (reason == WAIT_OBJECT_0 || reason == WAIT_FAILED) return reason == WAIT_OBJECT_0;
        if (left == 0) return false;
    }
}
