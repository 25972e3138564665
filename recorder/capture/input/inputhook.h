// Monitors the keyboard or the mouse in all programs from its own thread. The procedure must only store the
// input: Windows removes slow hooks, and the mouse would stutter.
#pragma once

#include "framework/thread.h"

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
