#pragma once

#include "framework/geometry.h"

// Returns the largest centred rectangle of this shape inside `place`, empty for an empty size.
inline CRect FitInto(CSize size, const CRect& place)
{
    if (size.cx <= 0 || size.cy <= 0 || place.IsEmpty()) return {};
    const int width = std::clamp(MulDiv(size.cx, place.Height(), size.cy), 1, place.Width());
    const int height = std::clamp(MulDiv(size.cy, place.Width(), size.cx), 1, place.Height());
    return CRect(place.TopLeft() + CPoint((place.Width() - width) / 2, (place.Height() - height) / 2),
                 CSize(width, height));
}

// Returns the place of a film's picture in frames that may have another shape. It keeps its own shape, and
// the rest of the frame becomes black bars. Bars of only one or two pixels are left out. `pixelShape` is the
// width of the frame's pixels divided by their height.
inline CRect PlaceInFrame(CSize picture, CSize frame, double pixelShape = 1)
{
    const CRect whole({}, frame);
    const CSize size = FitInto({int(picture.cx * 16 / pixelShape), picture.cy * 16}, whole).Size();
    if (frame.cx - size.cx <= 4 && frame.cy - size.cy <= 4) return whole;
    // Most films store one colour for two by two pixels, so no such block may be divided.
    const auto even = [](int side, int room) { return std::min((side + 1) & ~1, room); };
    const CSize fitted(even(size.cx, frame.cx), even(size.cy, frame.cy));
    return CRect(CPoint((frame.cx - fitted.cx) / 2 & ~1, (frame.cy - fitted.cy) / 2 & ~1), fitted);
}
