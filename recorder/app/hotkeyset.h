// The keys that the recorder holds at the moment. It takes each from the other programs only while it has a
// use for it. The window gets WM_HOTKEY with the action plus one.
#pragma once

#include <optional>

#include "recorder/app/recorderstate.h"
#include "recorder/settings/hotkey.h"

class HotKeySet
{
public:
    // Esc closes a drawing. It cannot be set, and follows the actions that can.
    static constexpr int EscapeKey = HotKeyCount;

    // Returns the keys that another program holds, each only once.
    std::vector<HotKey> Follow(HWND window, const HotKeys& keys, RecorderState state, bool isDrawing = false);
    bool Holds(HotKeyAction action) const { return slots[action].isHeld; }

private:
    struct Slot
    {
        std::optional<HotKey> wanted, refused;
        bool isHeld = false;
    };
    std::array<Slot, EscapeKey + 1> slots;
};
