#include "common/system/system.h"

#include "framework/handles.h"

BOOL(WINAPI* ExitWindowsCall)(UINT flags, DWORD reason) = ExitWindowsEx;

int GetWindowsVersionKind()
{
    OSVERSIONINFOW version{sizeof version};
    if (!GetVersionExW(&version) || version.dwMajorVersion != 5 || version.dwMinorVersion > 1) return -1;
    return int(version.dwMinorVersion);
}

bool SetTokenPrivilege(HANDLE token, const wchar_t* privilege, bool enable)
{
    TOKEN_PRIVILEGES change{1, {{{}, enable ? DWORD(SE_PRIVILEGE_ENABLED) : 0}}};
    return LookupPrivilegeValueW(nullptr, privilege, &change.Privileges[0].Luid) &&
           AdjustTokenPrivileges(token, FALSE, &change, 0, nullptr, nullptr) &&
           GetLastError() != ERROR_NOT_ALL_ASSIGNED;
}

bool EnableProcessPrivilege(const wchar_t* privilege, bool enable)
{
    HANDLE opened = nullptr;
    if (!OpenProcessToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES | TOKEN_QUERY, &opened)) return false;
    const CHandle token(opened);
    return SetTokenPrivilege(token, privilege, enable);
}

bool ShutdownWindows()
{
    return EnableProcessPrivilege(SE_SHUTDOWN_NAME) &&
           // EWX_SHUTDOWN alone leaves the computer on.
           ExitWindowsCall(EWX_SHUTDOWN | EWX_POWEROFF | EWX_FORCE, SHTDN_REASON_FLAG_PLANNED |
                                                                        SHTDN_REASON_MAJOR_OPERATINGSYSTEM |
                                                                        SHTDN_REASON_MINOR_UPGRADE);
}
