// Points, sizes and rectangles: Windows' structs with the operations that drawing code needs.
#pragma once

#include <windows.h>
#include <algorithm>

// Adds no fields to POINT, so a pointer to it fits where Windows takes a pointer to a POINT.
struct CPoint : POINT
{
    CPoint() : POINT{} {}
    CPoint(int x, int y) : POINT{x, y} {}
    CPoint(const POINT& point) : POINT(point) {}
    // Returns the position that a mouse message carries.
    static CPoint FromMessage(LPARAM position) { return {short(LOWORD(position)), short(HIWORD(position))}; }

    CPoint operator+(const POINT& other) const { return {int(x + other.x), int(y + other.y)}; }
    CPoint operator-(const POINT& other) const { return {int(x - other.x), int(y - other.y)}; }
    bool operator==(const POINT& other) const { return x == other.x && y == other.y; }
};

struct CSize : SIZE
{
    CSize() : SIZE{} {}
    CSize(int width, int height) : SIZE{width, height} {}
    CSize(const SIZE& size) : SIZE(size) {}
    bool operator==(const SIZE& other) const { return cx == other.cx && cy == other.cy; }
};

struct CRect : RECT
{
    CRect() : RECT{} {}
    CRect(int left, int top, int right, int bottom) : RECT{left, top, right, bottom} {}
    CRect(const RECT& rect) : RECT(rect) {}
    // The corner is the top left one: corner (10, 20) with size (30, 40) gives right 40 and bottom
    // 60.
    CRect(const POINT& corner, const SIZE& size)
        : RECT{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy}
    {
    }

    // Negative if the edges are reversed. Normalized puts them in order.
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    CSize Size() const { return {Width(), Height()}; }
    CPoint TopLeft() const { return {int(left), int(top)}; }
    CPoint BottomRight() const { return {int(right), int(bottom)}; }
    // The division rounds towards zero: edges 0 and 5 give 2, edges -5 and 0 give -2.
    CPoint Center() const { return {int(left + right) / 2, int(top + bottom) / 2}; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
    // Points on the left and top edges are inside, those on the right and bottom edges are not. A
    // rectangle with reversed edges contains nothing.
    bool Contains(const POINT& point) const { return PtInRect(this, point); }

    CRect Moved(int x, int y) const { return {int(left + x), int(top + y), int(right + x), int(bottom + y)}; }
    // Each edge moves inwards, so a width of 100 shrunk by 10 becomes 80. Negative values enlarge
    // the rectangle, and values above half its size reverse the edges, which IsEmpty then reports.
    CRect Shrunk(int x, int y) const
    {
        return {int(left + x), int(top + y), int(right - x), int(bottom - y)};
    }
    CRect Shrunk(int all) const { return Shrunk(all, all); }
    // Without an overlap, IntersectRect sets all four edges to 0, so the position is lost too.
    CRect Common(const RECT& other) const
    {
        CRect common;
        IntersectRect(&common, this, &other);
        return common;
    }
    // Returns the same rectangle with left <= right and top <= bottom.
    CRect Normalized() const
    {
        return {int(std::min(left, right)), int(std::min(top, bottom)), int(std::max(left, right)),
                int(std::max(top, bottom))};
    }
    // Compares the four edges, so two empty rectangles at different places are not equal.
    bool operator==(const RECT& other) const { return EqualRect(this, &other); }
};
