// Hot keys that also work while a virtual machine or a remote session in full screen has the keyboard. Such a
// program takes every key before Windows looks for hot keys. A KeyHook, which runs while recording, is even
// earlier.
#pragma once

#include "recorder/settings/hotkey.h"

// Like the functions of Windows. There can be one window with ids from 1 to HotKeyCount + 1.
bool RegisterHookedKey(HWND window, int id, const HotKey& key);
void UnregisterHookedKey(HWND window, int id);

// For the hook: call the first one before it starts, and the second one for every key that is pressed or
// released. That returns whether this was a registered key, which no other program shall get. The window gets
// its WM_HOTKEY.
void PrepareHookedKeys();
bool TakeHookedKey(int code, bool isPressed);

constexpr std::pair<int, UINT> ModifierKeys[] = {
    {VK_LCONTROL, MOD_CONTROL}, {VK_RCONTROL, MOD_CONTROL}, {VK_LMENU, MOD_ALT}, {VK_RMENU, MOD_ALT},
    {VK_LSHIFT, MOD_SHIFT},     {VK_RSHIFT, MOD_SHIFT},     {VK_LWIN, MOD_WIN},  {VK_RWIN, MOD_WIN}};
