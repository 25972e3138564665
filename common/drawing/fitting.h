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
