// Pictures that consist of several frames in plain colours.
#pragma once

#include "skin/painting/skinframestrip.h"

// Returns frames with these colours next to each other. The picture has twice their size, like those of the
// programs.
inline ImagePtr MakePicture(CSize size, std::initializer_list<COLORREF> colors)
{
    auto picture = std::make_unique<Gdiplus::Bitmap>(2 * size.cx, 2 * size.cy, PixelFormat32bppARGB);
    Gdiplus::Graphics graphics(picture.get());
    const int width = 2 * size.cx / int(colors.size());
    int x = 0;
    for (const COLORREF color : colors) {
        const Gdiplus::SolidBrush brush(Gdiplus::Color(GetRValue(color), GetGValue(color), GetBValue(color)));
        graphics.FillRectangle(&brush, x, 0, width, 2 * int(size.cy));
        x += width;
    }
    return picture;
}

// The colours of a slider's thumb: normal, under the mouse, and pressed.
constexpr COLORREF ThumbColors[]{RGB(240, 240, 240), RGB(169, 216, 255), RGB(61, 142, 224)};
inline SkinFrameStrip ThumbStrip()
{
    return {MakePicture({18, 12}, {ThumbColors[0], ThumbColors[1], ThumbColors[2]}), 6, 12};
}
