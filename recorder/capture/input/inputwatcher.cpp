#include "recorder/capture/input/inputwatcher.h"

#include <utility>

#include "common/drawing/showncursor.h"

namespace {
constexpr int64_t KeysShownFor = 1'000'000;
}

void InputWatcher::Start()
{
    mouse.Start();
    keyboard.Start();
}

void InputWatcher::Stop()
{
    mouse.Stop();
    keyboard.Stop();
}

InputState InputWatcher::Read(CPoint origin, int64_t microseconds)
{
    const bool before = std::exchange(wasIgnored, isIgnored), isOurs = before || wasIgnored;
    if (const KeyCombination keys = keyboard.GetInfo(); keys.code && !isOurs && !IsRecorderKey(keys)) {
        shownKeys = keys.Name();
        keysShownUntil = microseconds + KeysShownFor;
    }
    MouseHook::Info buttons = mouse.GetInfo();
    if (isOurs) buttons = {};
    InputState state{.click = buttons.button, .isNewClick = buttons.isNew};
    if (microseconds < keysShownUntil) state.keys = shownKeys;

    CURSORINFO cursor{sizeof cursor};
    if (settings.recordCursor && GetCursorInfo(&cursor) && cursor.flags & CURSOR_SHOWING) {
        state.cursor = &shapes.ShapeOf(cursor.hCursor, ShownCursorSize(cursor.ptScreenPos));
        state.corner = CPoint(cursor.ptScreenPos) - state.cursor->hotSpot - origin;
    }
    return state;
}

void InputWatcher::Forget()
{
    mouse.GetInfo();
    keyboard.GetInfo();
}

// Returns whether the keys control a running recording.
bool InputWatcher::IsRecorderKey(KeyCombination keys) const
{
    for (int action = 0; action < HotKeyCount; ++action) {
        const HotKey& key = settings.hotKeys[action];
        if (HotKeyTable()[action].uses & UsedWhileRecording && key.code == keys.code &&
            key.Modifiers() == keys.modifiers)
            return true;
    }
    return false;
}
