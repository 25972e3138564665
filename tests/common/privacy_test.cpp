#include "common/system/privacy.h"

#include <gtest/gtest.h>
#include <windows.h>

TEST(Privacy, NamesTheDisabledSetting)
{
    const std::wstring store =
        L"Software\\Microsoft\\Windows\\CurrentVersion\\CapabilityAccessManager\\ConsentStore\\";
    const struct
    {
        HKEY root;
        const wchar_t* key;
        PrivateDevice device, other;
        const char* part;
    } cases[] = {{HKEY_CURRENT_USER, L"microphone\\NonPackaged", PrivateDevice::Microphone,
                  PrivateDevice::Camera, "\"Let desktop apps access your microphone\""},
                 {HKEY_CURRENT_USER, L"webcam", PrivateDevice::Camera, PrivateDevice::Microphone,
                  "\"Let apps access your camera\""},
                 {HKEY_LOCAL_MACHINE, L"webcam", PrivateDevice::Camera, PrivateDevice::Microphone,
                  "privacy settings, under Camera."}};
    for (const auto& [root, key, device, other, part] : cases) {
        const auto set = [&](const wchar_t* value) {
            RegSetKeyValueW(root, (store + key).c_str(), L"Value", REG_SZ, value,
                            DWORD(2 * wcslen(value) + 2));
        };
        set(L"Deny");
        EXPECT_NE(PrivacyObstacle(device).find(part), CString::npos) << PrivacyObstacle(device);
        EXPECT_EQ(PrivacyObstacle(other), "");
        set(L"Allow");
        EXPECT_EQ(PrivacyObstacle(device), "");
    }
}
