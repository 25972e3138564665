/*
 * Has the parent window paint itself into a control's device context, shifted so that the covered
 * part lands in place, either directly or by way of a pattern brush.
 */
#include "skin/painting/background.h"

#include "skin/skinhost.h"

void DrawParentBackground(HWND control, const CDC& dc)
{
    const HWND parent = GetParent(control);
    CRect place;
    GetWindowRect(control, &place);
    MapWindowPoints(nullptr, parent, reinterpret_cast<POINT*>(&place), 2);
    const int saved = SaveDC(dc);
    OffsetViewportOrgEx(dc, -place.left, -place.top, nullptr);
    // Not every parent paints its background on request.
    dc.FillSolidRect(place, SkinHost::Get().Look().dialogColor);
    SendMessageW(parent, WM_PRINTCLIENT, WPARAM(HDC(dc)), PRF_CLIENT);
    RestoreDC(dc, saved);
}

HBRUSH ParentBackgroundBrush(HWND control, HDC dc)
{
    static thread_local HBRUSH brush = nullptr;
    CRect client;
    GetClientRect(control, &client);
    CMemoryDC memory(dc, client.Size());
    DrawParentBackground(control, memory);
    const CBitmap picture = memory.TakeBitmap();
    // The function keeps the brush for each thread, so callers must not delete it.
    if (brush) DeleteObject(brush);
    brush = CreatePatternBrush(picture);
    POINT origin{};
    // Brush origins count in device units, so the logical origin is converted first.
    LPtoDP(dc, &origin, 1);
    SetBrushOrgEx(dc, origin.x, origin.y, nullptr);
    return brush;
}
