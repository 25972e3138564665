// The keys that give commands. Typed text is dropped where it is seen: passwords must not stand in a
// recording. A process has one at a time.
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

    // The last one since the last call.
    KeyCombination GetInfo();
};
