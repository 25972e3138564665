#include "common/drawing/shapes.h"

#include <gtest/gtest.h>

#include "spare/common/shapes.h"
#include "tests/common/canvas.h"
#include "tests/support/picture.h"

namespace {

constexpr COLORREF black = 0, green = RGB(0, 200, 0);

CRect Drawn(int type, const CRect& rect)
{
    const Canvas canvas(100, 100);
    DrawShape(canvas, black, green, type, rect);
    return canvas.Bounds();
}

} // namespace

TEST(Shapes, FillTheirRectangle)
{
    const CRect rect(10, 10, 70, 40);
    const struct
    {
        int type;
        CRect drawn;
    } cases[] = {
        {ShapeRectangle, rect},
        {ShapeRoundRectangle, rect},
        {ShapeFlatRectangle, {10, 13, 70, 37}},
        {ShapeFlatEllipse, {10, 13, 70, 37}},
        {ShapeRings, rect},
        {ShapePlus, rect},
        {ShapeFlower, rect},
        // Polygons include the coordinates themselves.
        {ShapeTriangleUp, {10, 10, 71, 41}},
        {ShapeOctagon, {10, 10, 71, 41}},
        {ShapeArrowTopLeft, {10, 10, 71, 41}},
        {ShapeDartRight, {10, 10, 71, 41}},
        {-1, {}},
        {ShapeCount, {}},
    };
    for (const auto& [type, drawn] : cases) EXPECT_EQ(Drawn(type, rect), drawn) << type;
    EXPECT_EQ(Drawn(ShapeFlatRectangle, {10, 10, 70, 20}), CRect(10, 11, 70, 19));
    EXPECT_EQ(Drawn(ShapeFlatRectangle, {10, 10, 70, 21}), CRect(10, 13, 70, 18));
}

TEST(Shapes, ArrowsHaveTheirHeadsWhereTheyPoint)
{
    // `head` is a point in the arrowhead but not in the shaft. `tail` is its mirrored point at the other end,
    // which must stay white.
    const struct
    {
        int type;
        CPoint head, tail;
    } cases[] = {
        {ShapeArrowLeft, {15, 15}, {65, 15}},
        {ShapeArrowRight, {65, 15}, {15, 15}},
        {ShapeArrowUp, {22, 15}, {22, 35}},
        {ShapeArrowDown, {22, 35}, {22, 15}},
    };
    for (const auto& [type, head, tail] : cases) {
        const Canvas canvas(100, 100);
        DrawShape(canvas, green, green, type, CRect(10, 10, 70, 40));
        EXPECT_EQ(canvas.At(head.x, head.y), green) << type;
        EXPECT_EQ(canvas.At(tail.x, tail.y), canvas.white) << type;
        EXPECT_EQ(canvas.At(40, 25), green) << type;
    }
}

TEST(Shapes, PolygonsHaveTheirCorners)
{
    const struct
    {
        int type;
        CPoint inside, outside;
    } cases[] = {
        {ShapeTriangleLeft, {15, 25}, {15, 15}}, {ShapeTriangleRight, {65, 25}, {65, 15}},
        {ShapeTriangleUp, {40, 15}, {20, 15}},   {ShapeTriangleDown, {40, 35}, {20, 35}},
        {ShapeOctagon, {12, 21}, {12, 12}},      {ShapeHexagon, {32, 12}, {12, 21}},
        {ShapeDiamond, {40, 12}, {32, 12}},      {ShapeHouse, {12, 38}, {12, 15}},
        {ShapeArrowTopLeft, {60, 34}, {65, 15}}, {ShapeDartLeft, {20, 25}, {60, 25}},
        {ShapeDartRight, {60, 25}, {20, 25}},
    };
    for (const auto& [type, inside, outside] : cases) {
        const Canvas canvas(100, 100);
        DrawShape(canvas, green, green, type, CRect(10, 10, 70, 40));
        EXPECT_EQ(canvas.At(inside.x, inside.y), green) << type;
        EXPECT_EQ(canvas.At(outside.x, outside.y), canvas.white) << type;
    }
}

TEST(Shapes, ColorsAndBrushes)
{
    const CRect rect(10, 10, 70, 70);
    {
        const Canvas canvas(100, 100);
        DrawShape(canvas, black, green, ShapeFlower, rect);
        EXPECT_EQ(canvas.Bounds(green), rect); // petals have an outline in their own colour
    }
    {
        const Canvas canvas(100, 100);
        const HGDIOBJ pen = GetCurrentObject(canvas, OBJ_PEN), brush = GetCurrentObject(canvas, OBJ_BRUSH);
        DrawShape(canvas, black, green, ShapeRings, rect);
        EXPECT_TRUE(canvas.Bounds(green).IsEmpty());
        const SelectGuard hollow(canvas, GetStockObject(NULL_BRUSH));
        DrawShape(canvas, black, green, ShapeDiamond, rect, true);
        EXPECT_TRUE(canvas.Bounds(green).IsEmpty());
        EXPECT_EQ(GetCurrentObject(canvas, OBJ_PEN), pen);
        SelectObject(canvas, brush);
    }
    {
        const Canvas canvas(100, 100);
        const POINT corners[] = {{10, 10}, {70, 10}, {70, 70}};
        DrawPolygon(canvas, black, green, corners);
        EXPECT_EQ(canvas.At(60, 30), green);
        EXPECT_EQ(canvas.At(20, 60), canvas.white);
    }
}

TEST(Shapes, GdiplusFillsOnlyStraightEdges)
{
    const Gdiplus::SolidBrush brush(Gdiplus::Color(0, 200, 0));
    const auto drawn = [&](int type, const Gdiplus::Rect& rect) {
        const Canvas canvas(100, 100);
        Gdiplus::Graphics graphics(canvas);
        DrawShapeGdiplus(graphics, brush, Gdiplus::FillModeAlternate, rect, type);
        graphics.Flush(Gdiplus::FlushIntentionSync);
        return canvas.Bounds();
    };
    const Gdiplus::Rect rect(10, 10, 60, 30);
    for (const int type : {ShapeRectangle, ShapeFlatRectangle})
        EXPECT_EQ(drawn(type, rect), CRect(10, 10, 70, 40));
    for (const int type : {ShapeRoundRectangle, ShapeFlatRoundRectangle, ShapeEllipse, ShapeFlatEllipse,
                           ShapeRings, ShapePlus, ShapeArrowTopLeft, ShapeFlower, ShapeCount})
        EXPECT_TRUE(drawn(type, rect).IsEmpty()) << type;
    const CRect head = drawn(ShapeArrowRight, rect);
    EXPECT_NEAR(head.left, 64, 1);
    EXPECT_GE(head.Height(), 28);
    const CRect triangle = drawn(ShapeTriangleDown, {10, 10, 9, 6});
    EXPECT_NEAR(triangle.Width(), 9, 1);
    EXPECT_NEAR(triangle.Height(), 6, 1);
}

TEST(Shapes, GdiplusOutlines)
{
    const CRect rect(10, 10, 70, 40);
    for (int type = 0; type <= ShapeCount; ++type) {
        const Canvas canvas(100, 100);
        DrawShapeGdiplusOnDC(canvas, green, 0, type, rect);
        EXPECT_TRUE(canvas.Bounds().IsEmpty());
        DrawShapeGdiplusOnDC(canvas, green, 1, type, rect);
        const bool nothing =
            (type >= ShapeRoundRectangle && type <= ShapeFlatRoundRectangle) || type == ShapeCount;
        EXPECT_EQ(canvas.Bounds(), nothing ? CRect() : CRect(10, 10, 71, 41)) << type;
    }
}

TEST(Shapes, HandlesOnEdges)
{
    const CRect rect(0, 0, 100, 50);
    EXPECT_EQ(EdgeHandleRect(rect, 8, TopEdge), CRect(46, -4, 54, 4));
    EXPECT_EQ(EdgeHandleRect(rect, 8, BottomEdge), CRect(46, 46, 54, 54));
    EXPECT_EQ(EdgeHandleRect(rect, 8, LeftEdge), CRect(-4, 21, 4, 29));
    EXPECT_EQ(EdgeHandleRect(rect, 8, RightEdge), CRect(96, 21, 104, 29));
    EXPECT_EQ(EdgeHandleRect(rect, 8, 7), CRect(0, 0, 8, 8));
}

TEST(Shapes, PointLists)
{
    const struct
    {
        const char *text, *delimiter;
        std::vector<std::pair<float, float>> points;
    } cases[] = {
        {"1 2 3 4", " ", {{11, 22}, {13, 24}}},
        {"5", " ", {{15, 25}}},
        {"1 2 3", " ", {{11, 22}, {13, 0}}},
        {" 1  2 ", " ", {{11, 22}}},
        {"", " ", {{0, 0}}},
        {"-1.5, 2.25,", ",", {{8.5f, 22.25f}}},
    };
    for (const auto& [text, delimiter, expected] : cases) {
        std::vector<std::pair<float, float>> points;
        for (const Gdiplus::PointF& point : ParsePointList(text, delimiter, 10, 20))
            points.emplace_back(point.X, point.Y);
        EXPECT_EQ(points, expected) << text;
    }
}

TEST(Shapes, Picture)
{
    constexpr int cell = 70, columns = 10, rows = 5;
    Canvas canvas(columns * cell, rows * cell);
    const Gdiplus::SolidBrush brush(Gdiplus::Color(255, 160, 0));
    for (int type = 0; type < ShapeCount; ++type) {
        // Draws the shape with GDI on the left, and with GDI+ on the right.
        const CRect rect(CPoint(type % 5 * 2 * cell + 10, type / 5 * cell + 10), CSize(50, 40));
        DrawShape(canvas, RGB(0, 0, 160), RGB(255, 160, 0), type, rect);
        const CRect other = rect.Moved(cell - 5, 0);
        Gdiplus::Graphics graphics(canvas);
        DrawShapeGdiplus(graphics, brush, Gdiplus::FillModeWinding, {int(other.left), int(other.top), 50, 40},
                         type);
        DrawShapeGdiplusOnDC(canvas, RGB(0, 0, 160), 1, type, other);
        graphics.Flush(Gdiplus::FlushIntentionSync);
        int drawn = 0;
        for (int x = rect.left; x < rect.right; ++x) drawn += canvas.At(x, rect.Center().y) != canvas.white;
        EXPECT_GT(drawn, 0) << type;
        // Nothing may be drawn outside the rectangles.
        for (int x = rect.left - 10; x < other.right + 10; ++x)
            EXPECT_EQ(canvas.At(x, rect.top - 5), canvas.white) << type;
        for (int y = rect.top - 5; y < rect.bottom + 5; ++y)
            for (const int x : {int(rect.left) - 5, int(other.left) - 7, int(other.right) + 5})
                EXPECT_EQ(canvas.At(x, y), canvas.white) << type;
    }
    SavePicture(canvas.TakeBitmap(), "shapes");
}
