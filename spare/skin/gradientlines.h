// Fills a rectangle with a gradient of plain lines, which also works on devices that can't blend.
#pragma once

#include "framework/dc.h"

enum class GradientWay
{
    LeftToRight,
    TopToBottom
};
void FillGradientLines(const CDC& dc, const CRect& rect, COLORREF from, COLORREF to, GradientWay way);
