#include "recorder/capture/input/hookedkeys.h"

#include <algorithm>
#include <atomic>

namespace {

struct Registered
{
    uint16_t code, modifiers;
};
std::array<std::atomic<Registered>, HotKeyCount + 2> keys; // by id
std::atomic<HWND> receiver;

// By code. Windows doesn't know that a key is down if a hook has taken it, even that of another program.
std::array<bool, 256> isSeenDown;

// If Windows knows that the key is down, only Windows is asked from then on: the hook doesn't see that a key
// is released while a program that runs as administrator is in front.
bool IsHeld(int code)
{
    const bool isKnown = GetAsyncKeyState(code) < 0;
    if (isKnown) isSeenDown[code] = false;
    return isKnown || isSeenDown[code];
}

UINT HeldModifiers()
{
    UINT held = 0;
    for (const auto& [key, modifier] : ModifierKeys)
        if (IsHeld(key)) held |= modifier;
    return held;
}

} // namespace

bool RegisterHookedKey(HWND window, int id, const HotKey& key)
{
    if (!RegisterHotKey(window, id, key.Modifiers() | MOD_NOREPEAT, key.code)) return false;
    receiver = window;
    keys[id] = {uint16_t(key.code), uint16_t(key.Modifiers())};
    return true;
}

void UnregisterHookedKey(HWND window, int id)
{
    UnregisterHotKey(window, id);
    keys[id] = Registered();
}

void PrepareHookedKeys()
{
    isSeenDown = {};
}

bool TakeHookedKey(int code, bool isPressed)
{
    const UINT held = HeldModifiers();
    const auto key = std::ranges::find_if(
        keys, [=](Registered one) { return isPressed && one.code == code && one.modifiers == held; });
    const bool isTaken = key != keys.end() && // a held key repeats itself
                         (IsHeld(code) || PostMessageW(receiver, WM_HOTKEY, key - keys.begin(), 0));
    isSeenDown[code] = isPressed;
    return isTaken;
}
