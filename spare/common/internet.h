// Helpers for the code that uses WinINet.
#pragma once

#include <windows.h>
#include <wininet.h>
#include <optional>

#include "framework/handles.h"

using CInternet = Owner<HINTERNET, InternetCloseHandle>;

// Returns the status of the answer or a numeric header, and nothing if it is missing.
inline std::optional<uint64_t> QueryHttpNumber(HINTERNET request, DWORD what)
{
    wchar_t text[32];
    DWORD size = sizeof text;
    if (!HttpQueryInfoW(request, what, text, &size, nullptr)) return {};
    return std::wcstoull(text, nullptr, 10);
}
