// Monitors the keyboard or the mouse in all programs from its own thread. The procedure must only store the
// input: Windows removes slow hooks, and the mouse would stutter.
#pragma once

#include "framework/thread.h"

// Returns whether the window belongs to a visible dialog or menu of the recorder, such as its panel. That
// input isn't part of the recording.
bool IsRecorderDialog(HWND window);

class InputHook
{
public:
    InputHook(int kind, HOOKPROC procedure) : kind(kind), procedure(procedure) {}

    // Returns false if Windows denies it.
    bool Start();
    void Stop() { thread = {}; }

private:
    const int kind;
    const HOOKPROC procedure;
    CThread thread;
};
