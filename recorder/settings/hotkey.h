// The hot keys that control the recorder from any program.
#pragma once

#include <windows.h>

#include <array>
#include <span>

#include "framework/text.h"

// The settings file numbers the actions in this order, so new ones can only be added at the end.
enum HotKeyAction
{
    StartStopKey,
    PauseKey,
    OneFrameKey,
    DrawingKey,
    TrayIconKey,
    ToolboxKey,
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

// When the recorder uses a key. The rest of the time, other programs can use it.
enum HotKeyUse
{
    UsedWithoutRecording = 1,
    UsedWhileRecording = 2,
    UsedWhilePaused = 4,
    UsedWhileDrawing = 8,
    UsedAlways = 15
};

struct HotKeyInfo
{
    int defaultCode;
    const char* setting; // its name in the settings file
    int uses;            // values of HotKeyUse
    // The controls of the settings page. The ids of the check boxes for Ctrl, Alt and Shift differ by the
    // step.
    int list, ctrl, step;
};

std::span<const HotKeyInfo, HotKeyCount> HotKeyTable();
HotKeys DefaultHotKeys();

// The available keys are F1 to F12 and A to Z. Lists and the settings file use their index.
constexpr int KeyChoices = 38;
int KeyCodeOfIndex(int index);
int IndexOfKeyCode(int code);

CString HotKeyName(int code);
CString ModifierNames(UINT modifiers); // "Ctrl+Shift+"
