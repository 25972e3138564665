// The keys that the recorder holds at the moment. It takes each from the other programs only while it has a
// use for it. The window gets WM_HOTKEY with the action plus one.
#pragma once

#include <optional>

#include "recorder/app/recorderstate.h"
#include "recorder/settings/hotkey.h"

class HotKeySet
{
public:
    // Returns the keys that another program holds, each only once.
    std::vector<HotKey> Follow(HWND window, const HotKeys& keys, RecorderState state);
    bool Holds(HotKeyAction action) const { return slots[action].isHeld; }

private:
    struct Slot
    {
        std::optional<HotKey> wanted, refused;
        bool isHeld = false;
    };
    std::array<Slot, HotKeyCount> slots;
};
