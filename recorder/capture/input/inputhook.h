// Monitors the keyboard or the mouse in all programs from its own thread. The procedure must only store the
// input: Windows removes slow hooks, and the mouse would stutter.
#pragma once

#include "framework/thread.h"
#include "recorder/capture/picturesource.h"

// Only input for what the recording shows belongs to it: not that for the recorder's own dialogs and menus,
// such as its panel, nor for another program or monitor.
void SetRecordedPart(const ShownPart& part);
bool IsClickRecorded(CPoint place);
// Takes the window that gets the keys.
bool AreKeysRecorded(HWND window);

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
