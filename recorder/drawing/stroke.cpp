/*
 * Draws one stroke with GDI+ and tells which part of a window it can change. Whoever makes a shape
 * reach further must also adapt the bounds, or parts of it won't be repainted.
 */
#include "recorder/drawing/stroke.h"

#include <cmath>

#include "common/drawing/images.h"
#include "skin/painting/smooth.h"

namespace {

using Gdiplus::PointF;

float HeadLength(int width)
{
    return 10.0f + 3 * width;
}

void DrawLine(Gdiplus::Graphics& graphics, const Gdiplus::Brush& brush, float width, PointF from, PointF to)
{
    const Gdiplus::Pen pen(&brush, width);
    if (!from.Equals(to)) graphics.DrawLine(&pen, from, to);
    // The circles round the ends, close the gaps between the pen's short lines, and turn a click
    // without movement into a dot.
    for (const PointF& end : {from, to})
        graphics.FillEllipse(&brush, end.X - width / 2, end.Y - width / 2, width, width);
}

// The line ends inside the arrowhead. Otherwise, the tip would be blunt.
void DrawArrow(Gdiplus::Graphics& graphics, const Gdiplus::Brush& brush, int width, PointF tail, PointF tip)
{
    const PointF way = tip - tail;
    const float length = std::hypot(way.X, way.Y);
    if (length == 0) return;
    // For a width of 5 and a length of 100, the share is 0.25, so the neck is 25 before the tip
    // and the corners lie 11.25 to each side of it. If the arrow is shorter than its head, the
    // neck is at the tail.
    const float share = std::min(HeadLength(width) / length, 1.0f);
    const PointF head(way.X * share, way.Y * share), neck = tip - head,
                                                     aside(-0.45f * head.Y, 0.45f * head.X);
    DrawLine(graphics, brush, float(width), tail, neck);
    const PointF corners[] = {tip, neck + aside, neck - aside};
    graphics.FillPolygon(&brush, corners, 3);
}

} // namespace

CRect Stroke::Bounds() const
{
    const int reach = style.tool == DrawingStyle::Arrow ? int(HeadLength(style.width)) : style.width;
    // Shrinking by a negative amount enlarges, here by 27 for an arrow of width 5.
    return CRect(from.x, from.y, to.x, to.y).Normalized().Shrunk(-reach - 2);
}

void Stroke::Draw(HDC dc) const
{
    Gdiplus::Graphics graphics(dc);
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    const Gdiplus::SolidBrush brush(Opaque(style.color));
    const Gdiplus::Pen pen(&brush, float(style.width));
    const PointF first(float(from.x), float(from.y)), last(float(to.x), float(to.y));
    // Dragging up or left puts the end before the start, so the corners are sorted.
    const Gdiplus::Rect box = GdiplusRect(CRect(from.x, from.y, to.x, to.y).Normalized());
    switch (style.tool) {
    case DrawingStyle::Rectangle:
        graphics.DrawRectangle(&pen, box);
        break;
    case DrawingStyle::Ellipse:
        graphics.DrawEllipse(&pen, box);
        break;
    case DrawingStyle::Arrow:
        DrawArrow(graphics, brush, style.width, first, last);
        break;
    default:
        DrawLine(graphics, brush, float(style.width), first, last);
    }
}
