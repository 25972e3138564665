#include "common/drawing/showncursor.h"

#include "common/drawing/capture.h"
#include "common/drawing/cursor.h"

int ShownCursorSize(CPoint point)
{
    DWORD chosen = 0, bytes = sizeof chosen;
    const LSTATUS result = RegGetValueW(HKEY_CURRENT_USER, L"Control Panel\\Cursors", L"CursorBaseSize",
                                        RRF_RT_REG_DWORD, nullptr, &chosen, &bytes);
    const int size = result == ERROR_SUCCESS && chosen >= 32 && chosen <= 256 ? int(chosen) : 32;
    return MulDiv(size, MonitorDpi(point), 96);
}

CIcon CopyCursorInSize(HCURSOR cursor, int size)
{
    const std::optional<CursorImage> image = ReadCursorImage(cursor);
    if (!image) return {};
    const int own = image->Size().cx;
    if (own != GetSystemMetrics(SM_CXCURSOR) || own == size) return CIcon(CopyIcon(cursor));
    const CIcon scaled(HICON(CopyImage(cursor, IMAGE_CURSOR, size, size, LR_COPYFROMRESOURCE)));
    const std::optional<CursorImage> copy = ReadCursorImage(scaled);
    if (!copy) return CIcon(CopyIcon(cursor));
    // Some versions of Windows don't move the hot spot.
    ICONINFO info{FALSE, DWORD(image->hotSpot.x * size / own), DWORD(image->hotSpot.y * size / own),
                  copy->mask, copy->color};
    return CIcon(CreateIconIndirect(&info));
}
