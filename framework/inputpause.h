// While an object of this class exists, a window doesn't react to clicks, keys and commands. Create one
// before a function waits while the windows keep working, because a command could change what the function
// works on.
#pragma once

#include <windows.h>

class InputPause
{
public:
    explicit InputPause(HWND window);
    InputPause(const InputPause&) = delete;
    ~InputPause(); // also restores the focus

    // Returns whether the window, or the one that contains it, is paused.
    static bool Includes(HWND window);

private:
    const InputPause* const outer; // the one before it in the same thread
    const HWND window, focus;
    const bool wasDisabled;
};
