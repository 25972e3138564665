/*
 * Registers hot keys for as long as the recorder's state needs them. Follow first releases what is
 * no longer wanted, then registers what is missing, and when idle also tests the remaining keys.
 * The slots persist between calls, so that held keys stay untouched and a refusal is reported
 * once.
 */
#include "recorder/app/hotkeyset.h"

#include <utility>

#include "recorder/capture/input/hookedkeys.h"

namespace {

bool IsNeeded(int action, RecorderState state, bool canDraw, bool isDrawing)
{
    if (action == DrawingKey && !canDraw) return false;
    // Esc isn't a configurable action, so its use is given here instead of being looked up in the
    // table.
    const int uses = action == HotKeySet::EscapeKey ? UsedWhileDrawing : HotKeyTable()[action].uses;
    return (uses & UsedWhileDrawing && isDrawing) ||
           uses & (state == RecorderState::Recording ? UsedWhileRecording
                   : state == RecorderState::Paused  ? UsedWhilePaused
                                                     : UsedWithoutRecording);
}

} // namespace

std::vector<HotKey> HotKeySet::Follow(HWND window, const HotKeys& keys, RecorderState state, bool canDraw,
                                      bool isDrawing)
{
    const auto keyOf = [&](int action) { return action == EscapeKey ? HotKey{VK_ESCAPE} : keys[action]; };
    // Releases all keys first, because two actions may have swapped theirs.
    for (int action = 0; action <= EscapeKey; ++action) {
        Slot& slot = slots[action];
        // A refused key is tried again, because the other program may have ended.
        if (IsNeeded(action, state, canDraw, isDrawing) && slot.isHeld && slot.wanted == keyOf(action))
            continue;
        // The ID is the action plus one, and must be the same for registering and releasing.
        if (std::exchange(slot.isHeld, false)) UnregisterHookedKey(window, action + 1);
        slot.wanted.reset();
    }
    std::vector<HotKey> refused;
    const auto noteRefused = [&](Slot& slot, const HotKey& key) {
        // A key is reported only when it differs from the one last refused for this action.
        if (std::exchange(slot.refused, key) != key) refused.push_back(key);
    };
    for (int action = 0; action <= EscapeKey; ++action) {
        Slot& slot = slots[action];
        const HotKey key = keyOf(action);
        if (!IsNeeded(action, state, canDraw, isDrawing) || slot.wanted) continue;
        slot.wanted = key;
        slot.isHeld = RegisterHookedKey(window, action + 1, key);
        if (!slot.isHeld) noteRefused(slot, key);
    }
    if (state != RecorderState::Idle) return refused;
    for (int action = 0; action < HotKeyCount; ++action) {
        Slot& slot = slots[action];
        const HotKey& key = keys[action];
        // Skips keys handled above, and those already tested since they were last changed.
        if (slot.wanted || std::exchange(slot.tried, key) == key) continue;
        // Registers the key only to learn whether it is free, and gives it back at once.
        if (RegisterHotKey(window, action + 1, key.Modifiers() | MOD_NOREPEAT, key.code))
            UnregisterHotKey(window, action + 1);
        else
            noteRefused(slot, key);
    }
    return refused;
}
