#include "common/waiting.h"

#include <algorithm>
#include <optional>

#include "common/process.h"
#include "framework/wide.h"

namespace {

// Handles messages for a while.
class MessageWait
{
public:
    ~MessageWait()
    {
        if (quitCode) PostQuitMessage(*quitCode);
    }

    // False when the time went by without the handle being signalled; null is never signalled.
    bool For(HANDLE handle, DWORD milliseconds)
    {
        const ULONGLONG start = GetTickCount64();
        for (;;) {
            const DWORD gone = DWORD(GetTickCount64() - start);
            const DWORD left = milliseconds == INFINITE ? INFINITE : milliseconds - std::min(gone, milliseconds);
            const DWORD count = handle ? 1 : 0;
            const DWORD reason = MsgWaitForMultipleObjects(count, &handle, FALSE, left, QS_ALLINPUT);
            if (reason == WAIT_TIMEOUT) return false;
            if (reason != WAIT_OBJECT_0 + count) return true;
            HandleMessages(...)
        }
    }

private:
    std::optional<int> quitCode;
};

} // namespace
