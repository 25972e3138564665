#include "skin/picture.h"

void DrawPicture(const CDC& dc, Gdiplus::Image& picture, const CRect& rect)
{
    Gdiplus::Graphics graphics(dc);
    graphics.SetInterpolationMode(Gdiplus::InterpolationModeHighQualityBicubic);
    graphics.SetPixelOffsetMode(Gdiplus::PixelOffsetModeHalf);
    // Outside its edges the picture goes on as a mirror image: else the edges fade.
    Gdiplus::ImageAttributes mirrored;
    mirrored.SetWrapMode(Gdiplus::WrapModeTileFlipXY);
    graphics.DrawImage(&picture, Gdiplus::Rect(rect.left, rect.top, rect.Width(), rect.Height()), 0, 0,
                       int(picture.GetWidth()), int(picture.GetHeight()), Gdiplus::UnitPixel, &mirrored);
}
