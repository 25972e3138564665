// Records only shortcuts, and drops typed text immediately, because a recording must not contain passwords.
// Only one can exist in a process.
#pragma once

#include "framework/text.h"
#include "recorder/capture/input/inputhook.h"

struct KeyCombination
{
    uint16_t code = 0;      // 0: none
    uint16_t modifiers = 0; // MOD_ values

    CString Name() const; // "Ctrl+C"
};

class KeyHook : public InputHook
{
public:
    KeyHook();

    // Returns the latest one since the last call.
    KeyCombination GetInfo();
};
