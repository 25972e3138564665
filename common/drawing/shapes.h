// The 25 annotation shapes: decorations of the cursor, markers, buttons' glyphs. Their numbers are stored in
// projects and recordings.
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

// Fills the shape and draws a line of one pixel around it. With noFill the brush of the device context fills
// it. Other types draw nothing.
void DrawShape(HDC dc, COLORREF outline, COLORREF fill, int type, const RECT& rect, bool noFill = false);
void DrawPolygon(HDC dc, COLORREF outline, COLORREF fill, std::span<const POINT> points, bool noFill = false);

// Fills a shape with any brush and draws no line. Only rectangles and shapes with straight edges are filled,
// and of the arrows only the head.
void DrawShapeGdiplus(Gdiplus::Graphics& graphics, const Gdiplus::Brush& brush, Gdiplus::FillMode fillMode,
                      const Gdiplus::Rect& rect, int type);
// Draws only the line, in any width; 0 draws nothing.
void DrawShapeGdiplusOnDC(HDC dc, COLORREF outline, int width, int type, const RECT& rect);

enum RectEdge
{
    TopEdge,
    BottomEdge,
    LeftEdge,
    RightEdge
};
// The square handle that sits on the middle of an edge.
CRect EdgeHandleRect(const RECT& rect, int side, int edge);

// The points of a text like "10 20 30 40", moved by the base. A single number stands for both coordinates,
// and the y that a last point lacks is 0. There is always at least one point.
std::vector<Gdiplus::PointF> ParsePointList(std::string_view text, std::string_view delimiter, float baseX,
                                            float baseY);
