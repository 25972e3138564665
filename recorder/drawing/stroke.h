// The shape that the user draws by dragging the mouse once.
#pragma once

#include "framework/geometry.h"

struct DrawingStyle
{
    enum Tool
    {
        Pen,
        Line,
        Rectangle,
        Ellipse,
        Arrow
    } tool = Pen;
    COLORREF color = RGB(235, 40, 40);
    int width = 5; // pixels
};

// A line of the pen consists of many short ones.
struct Stroke
{
    DrawingStyle style;
    CPoint from, to;

    // Encloses every pixel that the stroke covers.
    CRect Bounds() const;
    void Draw(HDC dc) const;
};
