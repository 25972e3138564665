#include "common/drawing/cursor.h"

#include "common/drawing/bitmap.h"
#include "framework/dc.h"

namespace {

// Copies a part of the bitmap, starting at `row`. Windows draws a monochrome bitmap in the text colours of
// the target.
void Copy(HDC target, CPoint corner, CSize size, HBITMAP bitmap, int row, DWORD operation)
{
    const CBitmapDC source(target, bitmap);
    const COLORREF text = SetTextColor(target, RGB(0, 0, 0)), back = SetBkColor(target, RGB(255, 255, 255));
    BitBlt(target, corner.x, corner.y, size.cx, size.cy, source, 0, row, operation);
    SetTextColor(target, text);
    SetBkColor(target, back);
}

} // namespace

CSize CursorImage::Size() const
{
    const CSize size = BitmapSize(mask);
    return color ? size : CSize(size.cx, size.cy / 2);
}

std::optional<CursorImage> ReadCursorImage(HICON icon)
{
    ICONINFO info{};
    if (!icon || !GetIconInfo(icon, &info)) return {};
    return CursorImage{
        {int(info.xHotspot), int(info.yHotspot)}, CBitmap(info.hbmMask), CBitmap(info.hbmColor)};
}

void DrawCursorImage(HDC dc, CPoint corner, const CursorImage& image)
{
    const CSize size = image.Size();
    Copy(dc, corner, size, image.mask, 0, SRCAND);
    if (image.color)
        Copy(dc, corner, size, image.color, 0, SRCINVERT);
    else
        Copy(dc, corner, size, image.mask, size.cy, SRCINVERT);
}

CBitmap IconToBitmap(HICON icon)
{
    const std::optional<CursorImage> image = ReadCursorImage(icon);
    if (!image) return {};
    CMemoryDC memory(CClientDC(nullptr), image->Size());
    memory.FillSolidRect(CRect({}, image->Size()), RGB(255, 255, 255));
    DrawIconEx(memory, 0, 0, icon, image->Size().cx, image->Size().cy, 0, nullptr, DI_NORMAL);
    return memory.TakeBitmap();
}

CBitmap IconMaskToBitmap(HICON icon)
{
    const std::optional<CursorImage> image = ReadCursorImage(icon);
    if (!image) return {};
    CMemoryDC memory(CClientDC(nullptr), image->Size());
    Copy(memory, {}, image->Size(), image->mask, 0, SRCCOPY);
    return memory.TakeBitmap();
}
