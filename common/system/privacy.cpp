#include "common/system/privacy.h"

#include <windows.h>

#include "framework/wide.h"

CString PrivacyObstacle(PrivateDevice device)
{
    const bool isCamera = device == PrivateDevice::Camera;
    const CString name = isCamera ? "camera" : "microphone";
    const std::wstring store =
        L"Software\\Microsoft\\Windows\\CurrentVersion\\CapabilityAccessManager\\ConsentStore\\" +
        std::wstring(isCamera ? L"webcam" : L"microphone");
    const struct
    {
        HKEY root;
        std::wstring key;
        CString label;
    } switches[] = {{HKEY_LOCAL_MACHINE, store, "access for this device"},
                    {HKEY_CURRENT_USER, store, "Let apps access your " + name},
                    {HKEY_CURRENT_USER, store + L"\\NonPackaged", "Let desktop apps access your " + name}};
    for (const auto& [root, key, label] : switches) {
        wchar_t value[16] = {};
        DWORD bytes = sizeof value;
        if (RegGetValueW(root, key.c_str(), L"Value", RRF_RT_REG_SZ, nullptr, value, &bytes) ==
                ERROR_SUCCESS &&
            std::wstring(value) == L"Deny")
            return "Windows does not let this program use the " + name + ". Turn on \"" + label +
                   "\" in Windows' privacy settings, under " + (isCamera ? "Camera." : "Microphone.");
    }
    return {};
}
