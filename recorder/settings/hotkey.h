// The keys that steer the recorder from inside any program.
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

    // The MOD_ values that it is registered with. A letter alone would be taken from every program, so it
    // gets Ctrl and Shift.
    UINT Modifiers() const;
    CString Name() const; // "F8", "Ctrl+Shift+R"
    bool operator==(const HotKey&) const = default;
};

using HotKeys = std::array<HotKey, HotKeyCount>;
inline constexpr HotKeys DefaultHotKeys{{{VK_F8}, {VK_F7}, {VK_F6}, {VK_F5}, {VK_F3}, {VK_F4}, {VK_F2}}};

// The keys to choose from are F1 to F12 and A to Z. Lists and the settings file know them by their index.
constexpr int KeyChoices = 38;
int KeyCodeOfIndex(int index);
int IndexOfKeyCode(int code);

CString HotKeyName(int code);
CString ModifierNames(UINT modifiers); // "Ctrl+Shift+"
