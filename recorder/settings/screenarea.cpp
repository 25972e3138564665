#include "recorder/settings/screenarea.h"

#include <dwmapi.h>

#include "framework/wide.h"

CRect PrimaryScreenRect()
{
    return {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
}

CRect VisibleWindowRect(HWND window)
{
    CRect rect;
    if (FAILED(DwmGetWindowAttribute(window, DWMWA_EXTENDED_FRAME_BOUNDS, &rect, sizeof(RECT))))
        GetWindowRect(window, &rect);
    return rect;
}

CString SizeText(const CRect& rect)
{
    return Format("%d × %d", rect.Width(), rect.Height());
}

CString DescribeWindow(HWND window)
{
    if (!IsWindow(window)) return {};
    wchar_t title[128] = {};
    InternalGetWindowText(GetAncestor(window, GA_ROOT), title, int(std::size(title)));
    return SizeText(VisibleWindowRect(window)) + (*title ? ", " + Narrow(title) : "");
}

bool ExcludeFromCapture(HWND window, bool exclude)
{
    constexpr DWORD Excluded = 0x11;
    const DWORD wanted = exclude ? Excluded : WDA_NONE;
    DWORD given = WDA_NONE;
    if (SetWindowDisplayAffinity(window, wanted) && GetWindowDisplayAffinity(window, &given) &&
        given == wanted)
        return true;
    // Older versions of Windows accept the flag, but then record a black rectangle.
    SetWindowDisplayAffinity(window, WDA_NONE);
    return false;
}
