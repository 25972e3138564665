// The hot keys that the recorder currently uses. It registers each key only while it needs it, so that other
// programs can use it the rest of the time. The window gets WM_HOTKEY with the action plus one.
#pragma once

#include <optional>

#include "recorder/app/recorderstate.h"
#include "recorder/settings/hotkey.h"

class HotKeySet
{
public:
    // Esc closes a drawing. This key can't be changed, and comes after the configurable actions.
    static constexpr int EscapeKey = HotKeyCount;

    // Returns the keys that another program has registered, without duplicates. While the recorder is idle,
    // these include the keys of a recording, because the user must know before it that they won't work.
    std::vector<HotKey> Follow(HWND window, const HotKeys& keys, RecorderState state, bool canDraw = true,
                               bool isDrawing = false);
    bool Holds(HotKeyAction action) const { return slots[action].isHeld; }

private:
    struct Slot
    {
        std::optional<HotKey> wanted, refused, tried;
        bool isHeld = false;
    };
    std::array<Slot, EscapeKey + 1> slots;
};
