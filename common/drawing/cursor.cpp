#include "common/drawing/cursor.h"

#include "common/drawing/bitmap.h"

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
