/*
 * Lays a colour over a rectangle by stretching a single pixel of it with AlphaBlend, after
 * limiting the opacity to 0 to 255.
 */
#include "common/drawing/painting.h"

#include <algorithm>

#include "framework/dc.h"

void FillRectAlpha(HDC dc, const RECT& rect, COLORREF color, int opacity)
{
    const CRect area(rect);
    if (area.IsEmpty()) return;
    const CMemoryDC pixel(dc, CSize(1, 1));
    pixel.FillSolidRect(CRect(0, 0, 1, 1), color);
    const BLENDFUNCTION blend{AC_SRC_OVER, 0, BYTE(std::clamp(opacity, 0, 255)), 0};
    AlphaBlend(dc, area.left, area.top, area.Width(), area.Height(), pixel, 0, 0, 1, 1, blend);
}
