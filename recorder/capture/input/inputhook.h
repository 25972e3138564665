// Watches the keyboard or the mouse in all programs, on a thread of its own. Nothing is loaded into them. A
// procedure only stores what it sees: Windows drops a slow hook, and the user's mouse would stutter.
#pragma once

#include "framework/thread.h"

class InputHook
{
public:
    InputHook(int kind, HOOKPROC procedure) : kind(kind), procedure(procedure) {}

    // False when Windows refuses it.
    bool Start();
    void Stop() { thread = {}; }

private:
    const int kind;
    const HOOKPROC procedure;
    CThread thread;
};
