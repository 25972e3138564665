/*
 * Keeps two button states for the hook's thread and the reader: one lasts until the release, the
 * other until GetInfo takes it, so a click between two calls isn't lost.
 */
#include "recorder/capture/input/mousehook.h"

#include <atomic>

namespace {

std::atomic<CursorState::Click> held, pressed;

LRESULT CALLBACK Watch(int code, WPARAM message, LPARAM details)
{
    if (code == HC_ACTION) {
        const bool isPress = message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN;
        if (isPress && IsClickRecorded(reinterpret_cast<const MSLLHOOKSTRUCT*>(details)->pt))
            pressed = held = message == WM_LBUTTONDOWN ? CursorState::LeftClick : CursorState::RightClick;
        // Releases count everywhere, because a drag can end outside the recorded part and the
        // button would otherwise seem held.
        if (message == WM_LBUTTONUP || message == WM_RBUTTONUP) held = CursorState::NoClick;
    }
    return CallNextHookEx(nullptr, code, message, details);
}

} // namespace

MouseHook::MouseHook() : InputHook(WH_MOUSE_LL, Watch)
{
    pressed = held = CursorState::NoClick;
}

MouseHook::Info MouseHook::GetInfo()
{
    const CursorState::Click since = pressed.exchange(CursorState::NoClick);
    return {since ? since : held.load(), since != CursorState::NoClick};
}
