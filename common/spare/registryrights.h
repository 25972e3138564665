// Who may use a key of the registry, and the text form of users.
#pragma once

#include <windows.h>
#include <vector>

#include "framework/handles.h"
#include "framework/text.h"

inline void ReleaseLocalMemory(void* memory)
{
    LocalFree(memory);
}
using CSecurityDescriptor = Owner<PSECURITY_DESCRIPTOR, ReleaseLocalMemory>;
using Sid = std::vector<std::byte>;

CString SidToText(PSID sid); // "S-1-5-18"
// Empty when there is no such account.
CString GetAccountSidText(std::string_view account = "用户名");
Sid GetCurrentUserSid();

// The rights to a key, null when they cannot be read.
CSecurityDescriptor GetRegKeySecurity(HKEY root, std::string_view path);
// All rights for the user and for Windows itself, handed down to new subkeys.
CSecurityDescriptor BuildUserSystemDacl(PSID user);
// False when the key itself did not get the rights, or its subkeys cannot be listed. Subkeys that refuse them
// are passed over.
bool SetRegKeySecurityTree(HKEY root, std::string_view path, PSECURITY_DESCRIPTOR rights, bool recursive);
