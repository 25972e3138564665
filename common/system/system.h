// Asks for Windows' version, changes the program's privileges, and shuts the computer down.
#pragma once

#include <windows.h>

// Returns 0 for Windows version 5.0, 1 for 5.1, and -1 for all others, including newer ones.
int GetWindowsVersionKind();

// Enables or disables a privilege, such as SE_SHUTDOWN_NAME. Returns false if that fails or the user doesn't
// have the privilege.
bool SetTokenPrivilege(HANDLE token, const wchar_t* privilege, bool enable);
bool EnableProcessPrivilege(const wchar_t* privilege, bool enable = true);

// Ends all programs without asking and turns the computer off. Returns true if Windows has accepted it.
bool ShutdownWindows();
// Does the actual shutdown. Tests replace it by a harmless function.
extern BOOL(WINAPI* ExitWindowsCall)(UINT flags, DWORD reason);
