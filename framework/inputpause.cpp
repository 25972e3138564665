/*
 * Disables the visible top-level windows of the calling thread and lists them, so that the
 * destructor enables just these again. A counter for each thread tells whether a pause exists
 * there.
 */
#include "framework/inputpause.h"

static thread_local int pauses = 0;

InputPause::InputPause() : focus(GetFocus())
{
    const auto pause = [](HWND window, LPARAM list) -> BOOL {
        // A window that is already disabled stays out of the list. Otherwise the end of an inner
        // pause would enable what an outer one still holds.
        if (!IsWindowVisible(window) || !IsWindowEnabled(window)) return TRUE;
        EnableWindow(window, FALSE);
        reinterpret_cast<std::vector<HWND>*>(list)->push_back(window);
        return TRUE;
    };
    EnumThreadWindows(GetCurrentThreadId(), pause, LPARAM(&paused));
    ++pauses;
    // Keys that still wait in the queue would reach the window that appears next.
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE | PM_QS_INPUT);) {
    }
}

InputPause::~InputPause()
{
    --pauses;
    for (const HWND window : paused) EnableWindow(window, TRUE);
    if (focus) SetFocus(focus);
}

bool InputPause::Includes(HWND window)
{
    return pauses > 0 && !IsWindowEnabled(GetAncestor(window, GA_ROOT));
}
