#include "spare/common/registryrights.h"

#include <gtest/gtest.h>

#include <sddl.h>

#include "framework/wide.h"

namespace {

constexpr char TestKey[] = "Software\\VestrelTest";

CString RightsText(PSECURITY_DESCRIPTOR rights)
{
    PWSTR text = nullptr;
    ConvertSecurityDescriptorToStringSecurityDescriptorW(rights, SDDL_REVISION_1, DACL_SECURITY_INFORMATION,
                                                         &text, nullptr);
    const CString result = text ? Narrow(text) : "none";
    LocalFree(text);
    return result;
}

TEST(RegistryRights, ApplyToTheWholeTree)
{
    HKEY made = nullptr;
    ASSERT_EQ(RegCreateKeyW(HKEY_CURRENT_USER, Wide(CString(TestKey) + "\\first\\deep").c_str(), &made), 0);
    RegCloseKey(made);
    Sid user = GetCurrentUserSid();
    const CSecurityDescriptor rights = BuildUserSystemDacl(user.data());
    ASSERT_TRUE(rights);
    const CString before = RightsText(GetRegKeySecurity(HKEY_CURRENT_USER, TestKey + CString("\\first")));

    EXPECT_TRUE(SetRegKeySecurityTree(HKEY_CURRENT_USER, TestKey, rights, false));
    const CString expected = "(A;OICI;KA;;;" + SidToText(user.data()) + ")(A;OICI;KA;;;SY)";
    EXPECT_TRUE(RightsText(GetRegKeySecurity(HKEY_CURRENT_USER, TestKey)).ends_with(expected));
    EXPECT_EQ(RightsText(GetRegKeySecurity(HKEY_CURRENT_USER, TestKey + CString("\\first"))), before);

    EXPECT_TRUE(SetRegKeySecurityTree(HKEY_CURRENT_USER, TestKey, rights, true));
    EXPECT_TRUE(RightsText(GetRegKeySecurity(HKEY_CURRENT_USER, TestKey + CString("\\first\\deep")))
                    .ends_with(expected));

    // Without the right to list the subkeys, they can't be changed.
    PSECURITY_DESCRIPTOR unlisted = nullptr;
    const CString changeOnly = "D:(A;;RCWD;;;" + SidToText(user.data()) + ")";
    ConvertStringSecurityDescriptorToSecurityDescriptorW(Wide(changeOnly).c_str(), SDDL_REVISION_1, &unlisted,
                                                         nullptr);
    EXPECT_FALSE(SetRegKeySecurityTree(HKEY_CURRENT_USER, TestKey, unlisted, true));
    EXPECT_TRUE(SetRegKeySecurityTree(HKEY_CURRENT_USER, TestKey, rights, true));
    LocalFree(unlisted);

    EXPECT_FALSE(SetRegKeySecurityTree(HKEY_CURRENT_USER, "Software\\NoSuchKey", rights, true));
    EXPECT_FALSE(SetRegKeySecurityTree(HKEY_CURRENT_USER, "", rights, true));
    EXPECT_FALSE(GetRegKeySecurity(HKEY_CURRENT_USER, "Software\\NoSuchKey"));
    RegDeleteTreeW(HKEY_CURRENT_USER, Wide(TestKey).c_str());
}

TEST(RegistryRights, AccountsHaveATextForm)
{
    EXPECT_EQ(GetAccountSidText("SYSTEM"), "S-1-5-18");
    EXPECT_EQ(GetAccountSidText(), "");
}

} // namespace
