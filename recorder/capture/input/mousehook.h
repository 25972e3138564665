// Monitors the mouse buttons, so that even a click shorter than a frame is recorded. Only one can exist in a
// process.
#pragma once

#include "recfile/recordingformat.h"
#include "recorder/capture/input/inputhook.h"

class MouseHook : public InputHook
{
public:
    MouseHook();

    struct Info
    {
        CursorState::Click button; // pressed now, or since the last call
        bool isNew;                // pressed since the last call
    };
    Info GetInfo();
};
