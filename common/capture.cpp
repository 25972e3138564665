#include "common/capture.h"

#include "common/bitmap.h"
#include "common/bmpfile.h"
#include "common/cursor.h"
#include "framework/dc.h"

static void DrawPointer(HDC dc, CPoint corner)
{
    CURSORINFO pointer{sizeof pointer};
    if (!GetCursorInfo(&pointer) || !(pointer.flags & CURSOR_SHOWING) || !pointer.hCursor) return;
    std::optional<CursorImage> image = ReadCursorImage(pointer.hCursor);
    // Some programs keep their cursors to themselves.
    if (!image) image = ReadCursorImage(LoadCursorW(nullptr, IDC_ARROW));
    if (image) DrawCursorImage(dc, CPoint(pointer.ptScreenPos) - corner - image->hotSpot, *image);
}

CBitmap CaptureScreenRect(const RECT& rect, bool drawCursor)
{
    const CRect screenRect(0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN));
    const CRect area = screenRect.Common(rect);
    const CClientDC screen(nullptr);
    CBitmap picture = CopyDCRectToBitmap(screen, area);
    if (picture && drawCursor) DrawPointer(CBitmapDC(screen, picture), area.TopLeft());
    return picture;
}

bool CaptureScreenToBmpFile(int width, int height, std::string_view path)
{
    return SaveBitmapToBmpFile(CopyDCRectToBitmap(CClientDC(nullptr), CRect(0, 0, width, height)), path);
}
