// Changes the program's privileges, and shuts the computer down.
#pragma once

#include <windows.h>

// Enables or disables a privilege, such as SE_SHUTDOWN_NAME. If that fails or the user doesn't have the
// privilege, writes the cause to the console and returns false.
bool SetTokenPrivilege(HANDLE token, const wchar_t* privilege, bool enable);
bool EnableProcessPrivilege(const wchar_t* privilege, bool enable = true);

// Ends the user's programs without asking and turns the computer off. Returns 0 if Windows has accepted it,
// and OthersAreLoggedOn if that would end the work of another person.
DWORD ShutdownWindows();
constexpr DWORD OthersAreLoggedOn = 1191; // The compiler's headers lack it.
// Does the actual shutdown. Tests replace it by a harmless function.
extern DWORD(WINAPI* ShutdownCall)(wchar_t* computer, wchar_t* message, DWORD seconds, DWORD flags,
                                   DWORD reason);
