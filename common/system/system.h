// Windows itself: its version, the rights of this program, and its end.
#pragma once

#include <windows.h>

// 0 for version 5.0 and 1 for 5.1; -1 for all others, the newer ones too.
int GetWindowsVersionKind();

// Switches a privilege that the user has, such as SE_SHUTDOWN_NAME, on or off. False also when the user does
// not have it.
bool SetTokenPrivilege(HANDLE token, const wchar_t* privilege, bool enable);
bool EnableProcessPrivilege(const wchar_t* privilege, bool enable = true);

// Ends all programs without asking and turns the computer off. True when Windows accepted it.
bool ShutdownWindows();
// The call that does it: tests put a harmless one here.
extern BOOL(WINAPI* ExitWindowsCall)(UINT flags, DWORD reason);
