// Small marks in one colour: on caption buttons, on the faces of buttons, on the headers of tracks.
#pragma once

#include "framework/dc.h"

class FramePainter
{
public:
    explicit FramePainter(COLORREF color, float width = 2) : color(color), width(width) {}

    void DrawCross(const CDC& dc, const CRect& rect) const;
    void DrawMinus(const CDC& dc, const CRect& rect) const;
    void DrawBox(const CDC& dc, const CRect& rect) const;
    void DrawScissors(const CDC& dc, const CRect& rect) const;
    // Dotted lines, one below the other, to take hold of.
    void DrawGripLines(const CDC& dc, const CRect& rect, int count) const;

    enum Direction
    {
        Left,
        Right,
        Up,
        Down
    };
    void DrawArrow(const CDC& dc, const CRect& rect, Direction direction) const;
    // Up the side and over to the right or to the left.
    void DrawBentArrow(const CDC& dc, const CRect& rect, Direction direction) const;
    void DrawTwoBoxes(const CDC& dc, const CRect& rect) const;
    // A small filled triangle that says "there is more below".
    void DrawDropMark(const CDC& dc, const CRect& rect) const;

private:
    COLORREF color;
    float width;
};
