// Fills a rectangle with a gradient of plain lines, which also works on devices that can't blend, and darkens
// colours.
#pragma once

#include "skin/painting/shades.h"

enum class GradientWay
{
    LeftToRight,
    TopToBottom
};
void FillGradientLines(const CDC& dc, const CRect& rect, COLORREF from, COLORREF to, GradientWay way);

inline COLORREF DarkenColor(COLORREF color, int amount)
{
    return Shade(color, -amount);
}
