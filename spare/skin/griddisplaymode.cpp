#include "spare/skin/griddisplaymode.h"

#include "skin/painting/picture.h"

namespace {

constexpr int captionHeight = 15;

CRect FourToThree(const CRect& place)
{
    const int width = std::min<int>(place.Width(), place.Height() * 4 / 3), height = width * 3 / 4;
    return {place.Center() - CPoint(width / 2, height / 2), CSize(width, height)};
}

} // namespace

void DrawGridCell(const CDC& dc, const CRect& cell, Gdiplus::Image* picture, const CString& caption,
                  DisplayMode mode, bool dropsDown)
{
    const bool isAbove = mode == DisplayMode::PictureAboveCaption;
    CRect place = cell, band = cell;
    if (isAbove) place.bottom -= MulDiv(captionHeight, GetDeviceCaps(dc, LOGPIXELSY), 96);
    const bool fills =
        mode == DisplayMode::FilledCell || (!dropsDown && mode == DisplayMode::PictureOrCaption);
    if (picture) DrawPicture(dc, *picture, fills ? place : FourToThree(place));

    if (!dropsDown) band.top = place.bottom;
    if (band.IsEmpty() || (picture && dropsDown && mode == DisplayMode::PictureOrCaption)) return;
    UINT format = DT_NOPREFIX | DT_VCENTER | DT_SINGLELINE;
    if (mode != DisplayMode::FilledCell) format |= DT_CENTER;
    if (dropsDown && mode == DisplayMode::PictureOrCaption) format = DT_NOPREFIX | DT_CENTER | DT_WORDBREAK;
    dc.DrawText(caption, band, format);
}
