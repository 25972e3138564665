/*
 * Turns the corners of a rectangle around a point and makes a polygon region of them, and
 * separately finds a point on the circle around a rectangle to mark the place of a handle. Both
 * functions take whole degrees and draw outlines only, since a null brush is selected.
 */
#include "spare/skin/rotatedregion.h"

#include <cmath>
#include <numbers>

CRgn CreateRotatedRegion(HWND window, const CRect& rect, CPoint center, int angle)
{
    const double radians = angle * std::numbers::pi / 180, cosine = std::cos(radians),
                 sine = std::sin(radians);
    POINT corners[]{
        {rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}};
    for (POINT& corner : corners) {
        const CPoint arm = CPoint(corner) - center;
        // Since y grows downward, this matrix turns clockwise on the screen: at 90 degrees an arm
        // of (10, 0) becomes (0, 10), below the center.
        corner = {center.x + std::lround(arm.x * cosine - arm.y * sine),
                  center.y + std::lround(arm.x * sine + arm.y * cosine)};
    }
    const CClientDC dc(window);
    const CPen green(CreatePen(PS_SOLID, 1, RGB(0, 128, 0)));
    const SelectGuard pen(dc, green), hollow(dc, GetStockObject(NULL_BRUSH));
    Polygon(dc, corners, 4);
    return CRgn(CreatePolygonRgn(corners, 4, ALTERNATE));
}

void DrawRotationGuide(const CDC& dc, const CRect& rect, int angle)
{
    constexpr int Gap = 5, Size = 20;
    const double radians = angle * std::numbers::pi / 180;
    const CPoint center = rect.Center();
    // Half the diagonal, so the circle passes through the corners.
    const double radius = std::hypot(rect.right - center.x, rect.top - center.y);
    const CPoint point(center.x + int(std::cos(radians) * radius),
                       center.y - int(std::sin(radians) * radius));
    const CPen dots(CreatePen(PS_DOT, 1, RGB(189, 186, 189)));
    const SelectGuard pen(dc, dots), hollow(dc, GetStockObject(NULL_BRUSH));
    Rectangle(dc, point.x + Gap, point.y - Gap, point.x + Gap + Size, point.y - Gap + Size);
}
