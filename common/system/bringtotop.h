// Shows a window above those of other programs, without activating it.
#pragma once

#include <windows.h>

// A program in the background can only raise a window by making it topmost for a moment. This doesn't wait
// for the window's program, which may not respond.
inline void BringToTop(HWND window)
{
    const bool staysTopmost = GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_TOPMOST;
    for (const HWND place : {HWND_TOPMOST, staysTopmost ? HWND_TOP : HWND_NOTOPMOST})
        SetWindowPos(window, place, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE | SWP_ASYNCWINDOWPOS);
}
