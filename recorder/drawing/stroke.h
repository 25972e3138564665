// What one drag of the mouse draws on the screen.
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

// A line of the pen is many short ones.
struct Stroke
{
    DrawingStyle style;
    CPoint from, to;

    // Around every pixel that it touches.
    CRect Bounds() const;
    void Draw(HDC dc) const;
};
