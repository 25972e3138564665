// The hot keys that control the recorder from any program.
#pragma once

#include <windows.h>

#include <array>

#include "framework/text.h"

enum HotKeyAction
{
    StartStopKey,
    PauseKey,
    OneFrameKey,
    DrawingKey,
    ToolboxKey,
    TrayIconKey,
    MarkKey,
    HotKeyCount
};

struct HotKey
{
    int code = VK_F1;
    bool ctrl = false, alt = false, shift = false;

    // Returns the MOD_ values with which it is registered. Ctrl and Shift are added to a single letter,
    // because no other program could use it otherwise.
    UINT Modifiers() const;
    CString Name() const; // "F8", "Ctrl+Shift+R"
    bool operator==(const HotKey&) const = default;
};

using HotKeys = std::array<HotKey, HotKeyCount>;
inline constexpr HotKeys DefaultHotKeys{{{VK_F8}, {VK_F7}, {VK_F6}, {VK_F5}, {VK_F3}, {VK_F4}, {VK_F2}}};

// The available keys are F1 to F12 and A to Z. Lists and the settings file use their index.
constexpr int KeyChoices = 38;
int KeyCodeOfIndex(int index);
int IndexOfKeyCode(int code);

CString HotKeyName(int code);
CString ModifierNames(UINT modifiers); // "Ctrl+Shift+"
