/*
 * Converts texts with two calls each, the first for the length and the second for the characters.
 * The lengths are passed explicitly, so the input needs no terminating null, and an empty text
 * gives an empty result.
 */
#include "framework/wide.h"

#include <windows.h>

std::wstring Wide(std::string_view text)
{
    std::wstring wide(MultiByteToWideChar(CP_UTF8, 0, text.data(), int(text.size()), nullptr, 0), L'\0');
    MultiByteToWideChar(CP_UTF8, 0, text.data(), int(text.size()), wide.data(), int(wide.size()));
    return wide;
}

CString Narrow(std::wstring_view text)
{
    const int length = int(text.size());
    CString narrow(WideCharToMultiByte(CP_UTF8, 0, text.data(), length, nullptr, 0, nullptr, nullptr), '\0');
    WideCharToMultiByte(CP_UTF8, 0, text.data(), length, narrow.data(), int(narrow.size()), nullptr, nullptr);
    return narrow;
}

std::wstring WidePath(std::string_view path)
{
    std::wstring wide = Wide(path);
    // Only long paths get the prefix, because relative parts and slashes don't work with it.
    if (wide.size() < MAX_PATH - 12 || wide.starts_with(L"\\\\?\\")) return wide;
    std::wstring full(GetFullPathNameW(wide.c_str(), 0, nullptr, nullptr), L'\0');
    // The first call counted the terminating null, the second returns the length without it, so
    // this also cuts the null off.
    full.resize(GetFullPathNameW(wide.c_str(), DWORD(full.size()), full.data(), nullptr));
    if (full.empty()) return wide;
    // C:\a becomes \\?\C:\a. For a share, substr(1) drops one backslash, so \\server\a becomes
    // \\?\UNC\server\a.
    return full.starts_with(L"\\\\") ? L"\\\\?\\UNC" + full.substr(1) : L"\\\\?\\" + full;
}
