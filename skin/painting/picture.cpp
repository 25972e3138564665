/*
 * Draws a picture with GDI+, unscaled if the sizes match and otherwise with smooth scaling. The
 * grey version draws it normally and then lays the old background over it.
 */
#include "skin/painting/picture.h"

void DrawPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect)
{
    Gdiplus::Graphics graphics(dc);
    const CSize size(int(picture.GetWidth()), int(picture.GetHeight()));
    if (rect.Size() == size) { // several times faster than scaling
        // The size is passed because GDI+ would otherwise scale the picture by its stored
        // resolution.
        graphics.DrawImage(&picture, int(rect.left), int(rect.top), int(size.cx), int(size.cy));
        return;
    }
    graphics.SetInterpolationMode(Gdiplus::InterpolationModeHighQualityBicubic);
    graphics.SetPixelOffsetMode(Gdiplus::PixelOffsetModeHalf);
    // Without this, the edges of the picture would become transparent.
    Gdiplus::ImageAttributes mirrored;
    mirrored.SetWrapMode(Gdiplus::WrapModeTileFlipXY);
    graphics.DrawImage(&picture, Gdiplus::Rect(rect.left, rect.top, rect.Width(), rect.Height()), 0, 0,
                       size.cx, size.cy, Gdiplus::UnitPixel, &mirrored);
}

void DrawGreyPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect)
{
    const CMemoryDC ground(dc, rect.Size());
    // Must run before the picture is drawn, or the background would be lost.
    BitBlt(ground, 0, 0, rect.Width(), rect.Height(), dc, rect.left, rect.top, SRCCOPY);
    DrawPicture(dc, picture, rect);
    // An alpha of 160 out of 255 leaves about 37% of the picture.
    AlphaBlend(dc, rect.left, rect.top, rect.Width(), rect.Height(), ground, 0, 0, rect.Width(),
               rect.Height(), BLENDFUNCTION{AC_SRC_OVER, 0, 160, 0});
}
