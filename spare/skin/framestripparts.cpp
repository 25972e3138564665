#include "spare/skin/framestripparts.h"

#include <cmath>

bool HitTest(const SkinFrameStrip& strip, CPoint point, CPoint origin)
{
    return strip.FrameCount() > 0 && CRect(origin, strip.FrameSize()).Contains(point);
}

bool DrawImageInRect(const SkinFrameStrip& strip, const CDC& dc, CRect rect, const StripDrawing& drawing)
{
    const CSize size = strip.PictureSize();
    const CSize rest(size.cx - drawing.source.x, size.cy - drawing.source.y);
    if (rest.cx <= 0 || rest.cy <= 0) return false;
    if (!rect.Width()) rect.right = rect.left + size.cx;
    if (!rect.Height()) rect.bottom = rect.top + size.cy;
    if (drawing.center) {
        const CSize shown(std::min(rect.Width(), int(size.cx)), std::min(rect.Height(), int(size.cy)));
        const CPoint gap((rect.Width() - shown.cx) / 2, (rect.Height() - shown.cy) / 2);
        rect = CRect(rect.TopLeft() + gap, shown);
    }
    // Draws the whole strip so large and so far to the left and above that its part fits the rectangle.
    const double zoomX = drawing.stretch ? double(rect.Width()) / rest.cx : 1;
    const double zoomY = drawing.stretch ? double(rect.Height()) / rest.cy : 1;
    const CPoint corner(rect.left - std::lround(drawing.source.x * zoomX),
                        rect.top - std::lround(drawing.source.y * zoomY));
    const int saved = SaveDC(dc);
    IntersectClipRect(dc, rect.left, rect.top, rect.right, rect.bottom);
    const bool drawn =
        strip.DrawImage(dc, {corner, CSize(std::lround(size.cx * zoomX), std::lround(size.cy * zoomY))});
    RestoreDC(dc, saved);
    return drawn;
}
