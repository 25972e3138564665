// Records only shortcuts, and drops typed text immediately, because a recording must not contain passwords.
// Only one can exist in a process.
#pragma once

#include "framework/text.h"
#include "recorder/capture/input/inputhook.h"

struct KeyCombination
{
    uint16_t code = 0;       // 0: none
    uint8_t modifiers = 0;   // MOD_ values
    bool isInPhrase = false; // The user has typed characters since the last Enter, Esc or click.

    CString Name() const; // "Ctrl+C"
    // Returns whether the key only edits the phrase that the user enters with an input method: in Japanese
    // and in Taiwan, Enter accepts each one. Other input methods are on all day, but need no such keys. Don't
    // call it in a hook, because it asks the program that gets the key.
    bool IsForInputMethod() const;
};

class KeyHook : public InputHook
{
public:
    KeyHook();

    // Returns the latest one since the last call.
    KeyCombination GetInfo();
    void EndPhrase(); // Call it after a click.
};
