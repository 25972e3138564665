// Reads and sets the access rights of registry keys, and converts users to text.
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
// Returns an empty text if the account doesn't exist.
CString GetAccountSidText(std::string_view account = "用户名");
Sid GetCurrentUserSid();

// Returns null if the access rights can't be read.
CSecurityDescriptor GetRegKeySecurity(HKEY root, std::string_view path);
// Gives full access to the user and to Windows itself. New subkeys inherit it.
CSecurityDescriptor BuildUserSystemDacl(PSID user);
// Returns false if the key itself didn't get the access rights, or if its subkeys can't be listed. Subkeys
// that refuse them are skipped.
bool SetRegKeySecurityTree(HKEY root, std::string_view path, PSECURITY_DESCRIPTOR rights, bool recursive);
