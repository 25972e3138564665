#include "common/drawing/capture.h"

#include <shellscalingapi.h>

#include "common/drawing/bitmap.h"
#include "common/drawing/cursor.h"
#include "common/drawing/showncursor.h"
#include "framework/dc.h"

namespace {

CRect PartOnScreen(const RECT& rect)
{
    return VirtualScreenRect().Common(rect);
}

void DrawPointer(HDC dc, CPoint corner)
{
    CURSORINFO pointer{sizeof pointer};
    if (!GetCursorInfo(&pointer) || !(pointer.flags & CURSOR_SHOWING) || !pointer.hCursor) return;
    const int size = ShownCursorSize(pointer.ptScreenPos);
    CIcon cursor = CopyCursorInSize(pointer.hCursor, size);
    // The cursors of some programs can't be read.
    if (!cursor) cursor = CopyCursorInSize(LoadCursorW(nullptr, IDC_ARROW), size);
    const std::optional<CursorImage> image = ReadCursorImage(cursor);
    if (!image) return;
    const CPoint place = CPoint(pointer.ptScreenPos) - corner - image->hotSpot;
    // Also draws soft edges and shadows.
    DrawIconEx(dc, place.x, place.y, cursor, 0, 0, 0, nullptr, DI_NORMAL);
}

} // namespace

CRect VirtualScreenRect()
{
    return {CPoint(GetSystemMetrics(SM_XVIRTUALSCREEN), GetSystemMetrics(SM_YVIRTUALSCREEN)),
            CSize(GetSystemMetrics(SM_CXVIRTUALSCREEN), GetSystemMetrics(SM_CYVIRTUALSCREEN))};
}

CRect PartOnMonitors(const CRect& rect)
{
    std::pair<CRect, CRect> wantedAndSeen(rect, {});
    const auto add = [](HMONITOR, HDC, RECT* monitor, LPARAM data) -> BOOL {
        auto& [wanted, seen] = *reinterpret_cast<std::pair<CRect, CRect>*>(data);
        const CRect part = CRect(*monitor).Common(wanted);
        UnionRect(&seen, &seen, &part);
        return TRUE;
    };
    EnumDisplayMonitors(nullptr, nullptr, add, LPARAM(&wantedAndSeen));
    return wantedAndSeen.second;
}

int MonitorDpi(CPoint point)
{
    UINT dpi = 96, same = 96;
    GetDpiForMonitor(MonitorFromPoint(point, MONITOR_DEFAULTTONEAREST), MDT_EFFECTIVE_DPI, &dpi, &same);
    return int(dpi);
}

CBitmap CaptureScreenRect(const RECT& rect, bool drawCursor)
{
    const CRect area = PartOnScreen(rect);
    const CClientDC screen(nullptr);
    CBitmap picture = CopyDCRectToBitmap(screen, area);
    if (picture && drawCursor) DrawPointer(CBitmapDC(screen, picture), area.TopLeft());
    return picture;
}
