// Draws small symbols in one colour, for example on buttons and on the headers of tracks.
#pragma once

#include "skin/painting/smooth.h"

class FramePainter
{
public:
    explicit FramePainter(COLORREF color, float width = 2, Gdiplus::DashStyle style = Gdiplus::DashStyleSolid)
        : color(color), pen(Opaque(color), width)
    {
        pen.SetDashStyle(style);
    }

    void DrawCross(const CDC& dc, const CRect& rect) const;
    void DrawMinus(const CDC& dc, const CRect& rect) const;
    void DrawBox(const CDC& dc, const CRect& rect) const;

    enum Direction
    {
        Left,
        Right,
        Up,
        Down
    };
    void DrawArrow(const CDC& dc, const CRect& rect, Direction direction) const;
    // Draws an arrow that goes up and then turns to the right or to the left.
    void DrawBentArrow(const CDC& dc, const CRect& rect, Direction direction) const;
    void DrawTwoBoxes(const CDC& dc, const CRect& rect) const;
    // Draws a small filled triangle, which tells that a menu opens below.
    void DrawDropMark(const CDC& dc, const CRect& rect) const;

    // Only tests and unused code call these.

    void DrawScissors(const CDC& dc, const CRect& rect) const;
    // Draws dotted lines below each other, which show that something can be dragged.
    void DrawGripLines(const CDC& dc, const CRect& rect, int count) const;

private:
    COLORREF color;
    Gdiplus::Pen pen;
};
