/*
 * Switches privileges on or off in a process token and asks Windows to power the computer off.
 * ShutdownWindows first enables the shutdown privilege through EnableProcessPrivilege, which opens
 * the token for SetTokenPrivilege, and goes on to the ShutdownCall pointer only if that worked.
 */
#include "common/system/system.h"

#include <cstdio>

#include "framework/handles.h"

decltype(ShutdownCall) ShutdownCall = InitiateShutdownW;

static bool Fail(const char* function)
{
    std::fprintf(stderr, "%s error: %lu\n", function, GetLastError());
    return false;
}

bool SetTokenPrivilege(HANDLE token, const wchar_t* privilege, bool enable)
{
    TOKEN_PRIVILEGES change{1, {{{}, enable ? DWORD(SE_PRIVILEGE_ENABLED) : 0}}};
    if (!LookupPrivilegeValueW(nullptr, privilege, &change.Privileges[0].Luid))
        return Fail("LookupPrivilegeValue");
    // AdjustTokenPrivileges also succeeds if the user lacks the privilege. Only the last error
    // tells, so it must be read before any other call can change it.
    if (!AdjustTokenPrivileges(token, FALSE, &change, 0, nullptr, nullptr) ||
        GetLastError() == ERROR_NOT_ALL_ASSIGNED)
        return Fail("AdjustTokenPrivileges");
    return true;
}

bool EnableProcessPrivilege(const wchar_t* privilege, bool enable)
{
    HANDLE opened = nullptr;
    if (!OpenProcessToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES | TOKEN_QUERY, &opened)) return false;
    const CHandle token(opened);
    return SetTokenPrivilege(token, privilege, enable);
}

DWORD ShutdownWindows()
{
    if (!EnableProcessPrivilege(SE_SHUTDOWN_NAME)) return ERROR_PRIVILEGE_NOT_HELD;
    return ShutdownCall(nullptr, nullptr, 0, SHUTDOWN_POWEROFF | SHUTDOWN_FORCE_SELF,
                        SHTDN_REASON_FLAG_PLANNED | SHTDN_REASON_MAJOR_OPERATINGSYSTEM |
                            SHTDN_REASON_MINOR_UPGRADE);
}
