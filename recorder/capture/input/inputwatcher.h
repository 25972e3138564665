// What the user's hands do at each frame: the cursor, its clicks and the keys that give commands.
#pragma once

#include <atomic>

#include "recorder/capture/input/cursorshapes.h"
#include "recorder/capture/input/keyhook.h"
#include "recorder/capture/input/mousehook.h"
#include "recorder/settings/recordersettings.h"

struct InputState
{
    const CursorShape* cursor = nullptr; // null while none is shown
    CPoint corner;                       // of the cursor's picture in the frame
    CursorState::Click click = CursorState::NoClick;
    bool isNewClick = false;
    CString keys;

    bool operator==(const InputState&) const = default;
};

class InputWatcher
{
public:
    explicit InputWatcher(const RecorderSettings& settings) : settings(settings) {}

    // Where Windows refuses a hook, the recording goes on without clicks or keys.
    void Start();
    void Stop();

    // For the frame of that time, whose corner lies there on the screen.
    InputState Read(CPoint origin, int64_t microseconds);
    // What was pressed in a pause does not belong to the recording.
    void Forget();

    // Any thread may set it. The key that ends this time is left out, too.
    std::atomic<bool> ignoresKeys = false;

private:
    bool IsRecorderKey(KeyCombination keys) const;

    const RecorderSettings& settings;
    MouseHook mouse;
    KeyHook keyboard;
    CursorShapes shapes;
    bool ignoredKeys = false; // at the frame before
    CString shownKeys;
    int64_t keysShownUntil = 0;
};
