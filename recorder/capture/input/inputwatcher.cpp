#include "recorder/capture/input/inputwatcher.h"

#include <cmath>
#include <utility>

#include "common/drawing/showncursor.h"

namespace {
constexpr int64_t KeysShownFor = 1'000'000, ClickShownFor = 250'000;
}

void InputWatcher::Start(const ShownPart& shown)
{
    SetRecordedPart(shown);
    mouse.Start();
    keyboard.Start();
}

void InputWatcher::Stop()
{
    mouse.Stop();
    keyboard.Stop();
}

InputState InputWatcher::Read(const ShownPart& shown, int64_t microseconds)
{
    SetRecordedPart(shown);
    const bool before = std::exchange(wasIgnored, isIgnored), isOurs = before || wasIgnored;
    if (const KeyCombination keys = keyboard.GetInfo();
        keys.code && !isOurs && !IsRecorderKey(keys) && !keys.IsForInputMethod()) {
        shownKeys = keys.Name();
        keysShownUntil = microseconds + KeysShownFor;
    }
    MouseHook::Info buttons = mouse.GetInfo();
    if (buttons.isNew) keyboard.EndPhrase();
    if (isOurs) buttons = {};
    InputState state{.click = ShownClick(buttons, microseconds), .isNewClick = buttons.isNew};
    if (microseconds < keysShownUntil) state.keys = shownKeys;

    CURSORINFO cursor{sizeof cursor};
    // Windows hides the cursor while the user touches the screen. Programs can hide it by setting none.
    const DWORD shownFlags = CURSOR_SHOWING | (state.click ? CURSOR_SUPPRESSED : 0);
    if (settings.recordCursor && GetCursorInfo(&cursor) && cursor.flags & shownFlags &&
        (cursor.hCursor || cursor.flags & CURSOR_SUPPRESSED)) {
        state.cursor = &shapes.ShapeOf(cursor.hCursor, ShownCursorSize(cursor.ptScreenPos));
        const CPoint place = CPoint(cursor.ptScreenPos) - shown.place.TopLeft();
        state.corner =
            CPoint(int(std::lround(place.x * shown.scale)), int(std::lround(place.y * shown.scale))) -
            state.cursor->hotSpot;
    }
    return state;
}

void InputWatcher::Forget()
{
    mouse.GetInfo();
    keyboard.GetInfo();
    keysShownUntil = clickShownUntil = 0; // After a pause, the recording shows something else.
}

// A quick click is visible for longer than it lasts. The second one of a double click begins with a frame
// that doesn't show it, so that the viewer sees two.
CursorState::Click InputWatcher::ShownClick(const MouseHook::Info& buttons, int64_t microseconds)
{
    const bool isRepeated = buttons.isNew && buttons.button == shownClick && microseconds < clickShownUntil;
    if (buttons.isNew) {
        shownClick = buttons.button;
        clickShownUntil = microseconds + ClickShownFor;
    }
    if (isRepeated) return CursorState::NoClick;
    return microseconds < clickShownUntil ? shownClick : buttons.button;
}

// The recorder's keys are no input for the recorded program, even those that do nothing at the moment.
bool InputWatcher::IsRecorderKey(KeyCombination keys) const
{
    for (int action = 0; action < HotKeyCount; ++action) {
        const HotKey& key = settings.hotKeys[action];
        if (key.code == keys.code && key.Modifiers() == keys.modifiers) return true;
    }
    return false;
}
