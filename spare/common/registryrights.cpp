#include "spare/common/registryrights.h"

#include <sddl.h>

#include "framework/wide.h"

namespace {

void CloseKey(HKEY key)
{
    RegCloseKey(key);
}
using CRegKey = Owner<HKEY, CloseKey>;

CRegKey OpenKey(HKEY root, std::string_view path, REGSAM access)
{
    HKEY key = nullptr;
    RegOpenKeyExW(root, Wide(path).c_str(), 0, access, &key);
    return CRegKey(key);
}

} // namespace

CString SidToText(PSID sid)
{
    PWSTR text = nullptr;
    if (!ConvertSidToStringSidW(sid, &text)) return {};
    const CString result = Narrow(text);
    LocalFree(text);
    return result;
}

CString GetAccountSidText(std::string_view account)
{
    const std::wstring name = Wide(account);
    DWORD sidSize = 0, domainSize = 0;
    SID_NAME_USE use;
    LookupAccountNameW(nullptr, name.c_str(), nullptr, &sidSize, nullptr, &domainSize, &use);
    Sid sid(sidSize);
    std::wstring domain(domainSize, L'\0');
    const bool found =
        LookupAccountNameW(nullptr, name.c_str(), sid.data(), &sidSize, domain.data(), &domainSize, &use);
    return found ? SidToText(sid.data()) : CString();
}

Sid GetCurrentUserSid()
{
    HANDLE opened = nullptr;
    if (!OpenProcessToken(GetCurrentProcess(), TOKEN_QUERY, &opened)) return {};
    const CHandle token(opened);
    alignas(TOKEN_USER) std::byte buffer[sizeof(TOKEN_USER) + SECURITY_MAX_SID_SIZE];
    DWORD size = sizeof buffer;
    if (!GetTokenInformation(token, TokenUser, buffer, size, &size)) return {};
    const auto* const sid =
        static_cast<const std::byte*>(reinterpret_cast<const TOKEN_USER*>(buffer)->User.Sid);
    return Sid(sid, sid + GetLengthSid(PSID(sid)));
}

CSecurityDescriptor GetRegKeySecurity(HKEY root, std::string_view path)
{
    const CRegKey key = OpenKey(root, path, READ_CONTROL);
    DWORD size = 0;
    if (!key ||
        RegGetKeySecurity(key, DACL_SECURITY_INFORMATION, nullptr, &size) != ERROR_INSUFFICIENT_BUFFER)
        return {};
    CSecurityDescriptor rights(LocalAlloc(LMEM_FIXED, size));
    if (RegGetKeySecurity(key, DACL_SECURITY_INFORMATION, rights, &size) != ERROR_SUCCESS) return {};
    return rights;
}

CSecurityDescriptor BuildUserSystemDacl(PSID user)
{
    const CString sid = SidToText(user);
    if (sid.empty()) return {};
    const CString rights = "D:(A;OICI;KA;;;" + sid + ")(A;OICI;KA;;;SY)";
    PSECURITY_DESCRIPTOR descriptor = nullptr;
    ConvertStringSecurityDescriptorToSecurityDescriptorW(Wide(rights).c_str(), SDDL_REVISION_1, &descriptor,
                                                         nullptr);
    return CSecurityDescriptor(descriptor);
}

bool SetRegKeySecurityTree(HKEY root, std::string_view path, PSECURITY_DESCRIPTOR rights, bool recursive)
{
    if (path.empty() || !rights) return false;
    const CRegKey key = OpenKey(root, path, WRITE_DAC);
    if (!key || RegSetKeySecurity(key, DACL_SECURITY_INFORMATION, rights) != ERROR_SUCCESS) return false;
    if (!recursive) return true;
    const CRegKey parent = OpenKey(root, path, KEY_READ);
    if (!parent) return false;
    wchar_t name[256];
    for (DWORD i = 0; RegEnumKeyW(parent, i, name, 256) == ERROR_SUCCESS; ++i)
        SetRegKeySecurityTree(parent, Narrow(name), rights, true);
    return true;
}
