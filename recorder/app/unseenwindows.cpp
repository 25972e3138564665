#include "recorder/app/unseenwindows.h"

#include "recorder/settings/screenarea.h"

static LRESULT CALLBACK Watch(int code, WPARAM wParam, LPARAM lParam)
{
    const auto& call = *reinterpret_cast<const CWPSTRUCT*>(lParam);
    if (code == HC_ACTION && call.message == WM_CREATE &&
        !(GetWindowLongPtrW(call.hwnd, GWL_STYLE) & WS_CHILD))
        ExcludeFromCapture(call.hwnd);
    return CallNextHookEx(nullptr, code, wParam, lParam);
}

UnseenWindows::UnseenWindows() : hook(SetWindowsHookExW(WH_CALLWNDPROC, Watch, nullptr, GetCurrentThreadId()))
{
}
