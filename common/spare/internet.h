// What the users of WinINet share.
#pragma once

#include <windows.h>
#include <wininet.h>
#include <optional>

#include "framework/handles.h"

using CInternet = Owner<HINTERNET, InternetCloseHandle>;

// The status of the answer, or a header that holds a number. Empty when there is none, as outside HTTP.
inline std::optional<uint64_t> QueryHttpNumber(HINTERNET request, DWORD what)
{
    wchar_t text[32];
    DWORD size = sizeof text;
    if (!HttpQueryInfoW(request, what, text, &size, nullptr)) return {};
    return std::wcstoull(text, nullptr, 10);
}
