/*
 * Draws symbols with one pen and colour, each placed in a centred square so that it keeps its
 * proportions in a rectangle of any shape. The methods work out a few points and hand them to a
 * SmoothGraphics, which shows the result when it is destroyed. Grip lines are the exception: they
 * are filled straight into the device context.
 */
#include "skin/painting/framepainter.h"

namespace {

// Returns a square in the middle of the rectangle, in which a symbol is drawn.
Gdiplus::RectF Square(const CRect& rect, float share)
{
    // A rectangle of 30 x 20 with a share of 0.5 gives a side of 10, placed 10 from the left and 5
    // from the top.
    const float side = std::min(rect.Width(), rect.Height()) * share;
    return {rect.left + (rect.Width() - side) / 2, rect.top + (rect.Height() - side) / 2, side, side};
}

} // namespace

void FramePainter::DrawCross(const CDC& dc, const CRect& rect) const
{
    const Gdiplus::RectF mark = Square(rect, 0.5f);
    SmoothGraphics graphics(dc, rect);
    graphics.DrawLine(pen, {{mark.X, mark.Y}, {mark.GetRight(), mark.GetBottom()}});
    graphics.DrawLine(pen, {{mark.GetRight(), mark.Y}, {mark.X, mark.GetBottom()}});
}

void FramePainter::DrawMinus(const CDC& dc, const CRect& rect) const
{
    const Gdiplus::RectF mark = Square(rect, 0.5f);
    const float y = rect.Center().y;
    SmoothGraphics(dc, rect).DrawLine(pen, {{mark.X, y}, {mark.GetRight(), y}});
}

void FramePainter::DrawBox(const CDC& dc, const CRect& rect) const
{
    const Gdiplus::RectF mark = Square(rect, 0.6f);
    SmoothGraphics(dc, rect)->DrawRectangle(&pen, mark);
}

void FramePainter::DrawTwoBoxes(const CDC& dc, const CRect& rect) const
{
    Gdiplus::RectF mark = Square(rect, 0.6f);
    // With a mark 18 wide, the step is 6 and each box 12. The front box sits at the lower left,
    // the back one a step up and to the right.
    const float step = mark.Width / 3;
    mark.Width -= step;
    mark.Height -= step;
    SmoothGraphics graphics(dc, rect);
    graphics->DrawRectangle(&pen, mark.X, mark.Y + step, mark.Width, mark.Height);
    // Draws just the part of the back box that the front one leaves visible, from the front's top
    // edge round to its right edge.
    graphics.DrawLine(pen, {{mark.X + step, mark.Y + step},
                            {mark.X + step, mark.Y},
                            {mark.GetRight() + step, mark.Y},
                            {mark.GetRight() + step, mark.GetBottom()},
                            {mark.GetRight(), mark.GetBottom()}});
}

void FramePainter::DrawScissors(const CDC& dc, const CRect& rect) const
{
    const Gdiplus::RectF mark = Square(rect, 0.8f);
    const float middle = mark.X + mark.Width / 2, pivot = mark.Y + mark.Height * 0.55f,
                ring = mark.Width * 0.3f;
    // The rings start at this height, and each blade ends at the inner upper corner of the
    // opposite ring's square.
    const float handles = mark.GetBottom() - ring;
    SmoothGraphics graphics(dc, rect);
    graphics.DrawLine(pen, {{mark.X + ring / 2, mark.Y}, {middle, pivot}, {mark.GetRight() - ring, handles}});
    graphics.DrawLine(pen, {{mark.GetRight() - ring / 2, mark.Y}, {middle, pivot}, {mark.X + ring, handles}});
    graphics->DrawEllipse(&pen, mark.X, handles, ring, ring);
    graphics->DrawEllipse(&pen, mark.GetRight() - ring, handles, ring, ring);
}

void FramePainter::DrawGripLines(const CDC& dc, const CRect& rect, int count) const
{
    const int dot = std::max(1, int(pen.GetWidth())), step = 2 * dot;
    // The gaps are as high as the dots: three lines with dots of 2 take 10 pixels, so the first
    // starts 5 above the centre.
    const int top = rect.Center().y - (count * 2 - 1) * dot / 2;
    // One step stays free at both sides, and a dot that would reach into the right margin is left
    // out.
    for (int line = 0; line < count; ++line)
        for (int x = rect.left + step; x + dot <= rect.right - step; x += step)
            dc.FillSolidRect(CRect({x, top + line * step}, {dot, dot}), color);
}

void FramePainter::DrawArrow(const CDC& dc, const CRect& rect, Direction direction) const
{
    const Gdiplus::RectF mark = Square(rect, 0.6f);
    const float middleX = mark.X + mark.Width / 2, middleY = mark.Y + mark.Height / 2,
                head = mark.Width * 0.4f;
    const bool flat = direction == Left || direction == Right;
    const float sign = direction == Left || direction == Up ? 1 : -1; // points from the tip to the other end
    const Gdiplus::PointF tip = direction == Left    ? Gdiplus::PointF(mark.X, middleY)
                                : direction == Right ? Gdiplus::PointF(mark.GetRight(), middleY)
                                : direction == Up    ? Gdiplus::PointF(middleX, mark.Y)
                                                     : Gdiplus::PointF(middleX, mark.GetBottom());
    const Gdiplus::PointF end =
        tip + (flat ? Gdiplus::PointF(sign * mark.Width, 0) : Gdiplus::PointF(0, sign * mark.Height));
    // The barbs reach equally far back and sideways, so they stand at 45 degrees to the shaft.
    const Gdiplus::PointF one =
        tip + (flat ? Gdiplus::PointF(sign * head, -head) : Gdiplus::PointF(-head, sign * head));
    const Gdiplus::PointF other =
        tip + (flat ? Gdiplus::PointF(sign * head, head) : Gdiplus::PointF(head, sign * head));
    SmoothGraphics graphics(dc, rect);
    graphics.DrawLine(pen, {tip, end});
    graphics.DrawLine(pen, {one, tip, other});
}

void FramePainter::DrawBentArrow(const CDC& dc, const CRect& rect, Direction direction) const
{
    const Gdiplus::RectF mark = Square(rect, 0.6f);
    // The bend lies one barb below the top, so that the upper barb ends at the mark's edge.
    // Directions other than Right turn left.
    const float sign = direction == Right ? 1 : -1, head = mark.Width * 0.3f, y = mark.Y + head;
    const float foot = direction == Right ? mark.X : mark.GetRight(), tip = foot + sign * mark.Width;
    SmoothGraphics graphics(dc, rect);
    graphics.DrawLine(pen, {{foot, mark.GetBottom()}, {foot, y}, {tip, y}});
    graphics.DrawLine(pen, {{tip - sign * head, y - head}, {tip, y}, {tip - sign * head, y + head}});
}

void FramePainter::DrawDropMark(const CDC& dc, const CRect& rect) const
{
    const Gdiplus::RectF mark = Square(rect, 0.5f);
    // The triangle is half as high as wide: in a mark of 16 it runs from 4 to 12, which centres
    // it.
    const float top = mark.Y + mark.Height / 4;
    const Gdiplus::PointF triangle[]{
        {mark.X, top}, {mark.GetRight(), top}, {mark.X + mark.Width / 2, top + mark.Width / 2}};
    const Gdiplus::SolidBrush brush(Opaque(color));
    SmoothGraphics(dc, rect)->FillPolygon(&brush, triangle, 3);
}
