// Draws the 25 annotation shapes, which decorate cursors, markers and buttons. Projects and recordings store
// their numbers.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <span>

#include "framework/geometry.h"
#include "framework/text.h"

enum ShapeType
{
    ShapeRectangle,
    ShapeRoundRectangle,
    ShapeFlatRectangle,
    ShapeFlatRoundRectangle,
    ShapeTriangleLeft,
    ShapeTriangleRight,
    ShapeTriangleUp,
    ShapeTriangleDown,
    ShapeOctagon,
    ShapeDiamond,
    ShapeHouse,
    ShapeHexagon,
    ShapeEllipse,
    ShapeFlatEllipse,
    ShapeRings,
    ShapeSquareWithDiamond,
    ShapePlus,
    ShapeArrowLeft,
    ShapeArrowRight,
    ShapeArrowUp,
    ShapeArrowDown,
    ShapeArrowTopLeft,
    ShapeFlower,
    ShapeDartLeft,
    ShapeDartRight,
    ShapeCount
};

// Fills the shape and draws an outline of one pixel. With noFill, the brush of the device context is used for
// filling. Unknown types draw nothing.
void DrawShape(HDC dc, COLORREF outline, COLORREF fill, int type, const RECT& rect, bool noFill = false);

// Only tests and unused code call these.

// Does the same as DrawShape with a polygon.
void DrawPolygon(HDC dc, COLORREF outline, COLORREF fill, std::span<const POINT> points, bool noFill = false);

// Fills the shape with any brush, without an outline. It fills only rectangles and shapes with straight
// edges, and only the heads of arrows.
void DrawShapeGdiplus(Gdiplus::Graphics& graphics, const Gdiplus::Brush& brush, Gdiplus::FillMode fillMode,
                      const Gdiplus::Rect& rect, int type);
// Draws only the outline. A width of 0 draws nothing.
void DrawShapeGdiplusOnDC(HDC dc, COLORREF outline, int width, int type, const RECT& rect);
