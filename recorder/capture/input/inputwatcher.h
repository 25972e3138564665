// Reads the user's input for each frame: the cursor, mouse clicks and pressed shortcuts.
#pragma once

#include <atomic>

#include "recorder/capture/input/cursorshapes.h"
#include "recorder/capture/input/keyhook.h"
#include "recorder/capture/input/mousehook.h"
#include "recorder/capture/picturesource.h"
#include "recorder/settings/recordersettings.h"

struct InputState
{
    const CursorShape* cursor = nullptr; // null while it is hidden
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

    // If Windows denies a hook, the recording continues without clicks or keys.
    void Start(const ShownPart& shown);
    void Stop();

    // Returns the input for the frame of that time, which shows this part.
    InputState Read(const ShownPart& shown, int64_t microseconds);
    // Drops the input during a pause, because it doesn't belong to the recording.
    void Forget();

    // Set it on any thread while keys and clicks don't belong to the recording. The key that resets it
    // doesn't either.
    std::atomic<bool> isIgnored = false;

private:
    CursorState::Click ShownClick(const MouseHook::Info& buttons, int64_t microseconds);
    bool IsRecorderKey(KeyCombination keys) const;

    const RecorderSettings& settings;
    MouseHook mouse;
    KeyHook keyboard;
    CursorShapes shapes;
    bool wasIgnored = false; // at the previous frame
    CString shownKeys;
    CursorState::Click shownClick = CursorState::NoClick;
    int64_t keysShownUntil = 0, clickShownUntil = 0;
};
