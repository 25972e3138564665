// While an object of this class exists, the windows of this thread don't react to clicks, keys and commands,
// except for windows that are created later. Create one before a progress window appears, because a command
// could change what the waiting function works on.
#pragma once

#include <windows.h>
#include <vector>

class InputPause
{
public:
    InputPause();
    InputPause(const InputPause&) = delete;
    ~InputPause(); // also restores the focus

    // Returns whether the window, or the one that contains it, is paused.
    static bool Includes(HWND window);

private:
    const HWND focus;
    std::vector<HWND> paused;
};
