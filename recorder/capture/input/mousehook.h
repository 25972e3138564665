// The mouse's buttons, so that a click shorter than a frame is never lost. A process has one at a time.
#pragma once

#include "recfile/recordingformat.h"
#include "recorder/capture/input/inputhook.h"

class MouseHook : public InputHook
{
public:
    MouseHook();

    struct Info
    {
        CursorState::Click button; // that is down, or was since the last call
        bool isNew;                // it went down since the last call
    };
    Info GetInfo();
};
