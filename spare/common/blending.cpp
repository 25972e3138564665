#include "spare/common/blending.h"

#include "common/drawing/bitmap.h"
#include "framework/dc.h"

namespace {

void Blend(HDC dc, HBITMAP bitmap, int opacity)
{
    const CSize size = BitmapSize(bitmap);
    const CBitmapDC source(dc, bitmap);
    const BLENDFUNCTION blend{AC_SRC_OVER, 0, BYTE(std::clamp(opacity, 0, 255)), 0};
    AlphaBlend(dc, 0, 0, size.cx, size.cy, source, 0, 0, size.cx, size.cy, blend);
}

} // namespace

void DrawBitmapDimmed(HDC dc, HBITMAP bitmap, int level)
{
    const CSize size = BitmapSize(bitmap);
    const CMemoryDC dimmed(dc, size);
    dimmed.FillSolidRect(CRect({}, size), RGB(0, 0, 0));
    Blend(dimmed, bitmap, level);
    BitBlt(dc, 0, 0, size.cx, size.cy, dimmed, 0, 0, SRCCOPY);
}

void FadeBitmap(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step)
{
    const float change = std::max(step, 1.f) * (fadeIn ? 1 : -1);
    for (int level = fadeIn ? 0 : 255; fadeIn ? level < 255 : level > 0;) {
        level = int(level + change);
        Sleep(pauseMilliseconds);
        DrawBitmapDimmed(dc, bitmap, level);
    }
}

void FadeBitmapAlpha(HDC dc, HBITMAP bitmap, bool fadeIn, int pauseMilliseconds, float step)
{
    const float change = std::max(step, 1.f) * (fadeIn ? 1 : -1);
    for (int opacity = fadeIn ? 0 : 255; opacity >= 0 && opacity <= 255; opacity = int(opacity + change)) {
        Blend(dc, bitmap, opacity);
        Sleep(pauseMilliseconds);
    }
}

bool BlitWithColorKey(HDC target, const RECT& targetRect, HDC source, const RECT& sourceRect, COLORREF key)
{
    const CRect to(targetRect), from(sourceRect);
    return TransparentBlt(target, to.left, to.top, to.Width(), to.Height(), source, from.left, from.top,
                          from.Width(), from.Height(), key);
}
