#include "common/drawing/shapes.h"

#include "common/drawing/images.h"
#include "framework/dc.h"

namespace {

struct Part
{
    enum Kind
    {
        Box,
        RoundBox,
        Oval,
        Polygon
    };
    Kind kind;
    CRect rect;                // of all shapes except polygons
    std::vector<POINT> points; // of a polygon
};
using Figure = std::vector<Part>;

Figure operator+(Figure first, Figure second)
{
    first.insert(first.end(), std::make_move_iterator(second.begin()), std::make_move_iterator(second.end()));
    return first;
}

constexpr int headDepth = 6;

// Returns the parts of a shape in drawing order.
Figure FigureOf(int type, const CRect& rect)
{
    const auto [l, t, r, b] = rect;
    const LONG w = r - l, h = b - t;
    const auto box = [](LONG left, LONG top, LONG right, LONG bottom, Part::Kind kind = Part::Box) {
        return Figure{{kind, CRect(left, top, right, bottom)}};
    };
    const auto polygon = [](std::vector<POINT> points) {
        return Figure{{Part::Polygon, {}, std::move(points)}};
    };
    const CRect flat = rect.Shrunk(0, h > 10 ? 3 : 1);

    switch (type) {
    case ShapeRectangle:
        return {{Part::Box, rect}};
    case ShapeRoundRectangle:
        return {{Part::RoundBox, rect}};
    case ShapeFlatRectangle:
        return {{Part::Box, flat}};
    case ShapeFlatRoundRectangle:
        return {{Part::RoundBox, flat}};
    case ShapeTriangleLeft:
        return polygon({{l, t + h / 2}, {r, t}, {r, b}});
    case ShapeTriangleRight:
        return polygon({{l, t}, {r, t + h / 2}, {l, b}});
    case ShapeTriangleUp:
        return polygon({{l + w / 2, t}, {r, b}, {l, b}});
    case ShapeTriangleDown:
        return polygon({{l, t}, {r, t}, {l + w / 2, b}});
    case ShapeOctagon:
        return polygon({{l, t + h / 3},
                        {l + w / 3, t},
                        {l + 2 * w / 3, t},
                        {r, t + h / 3},
                        {r, t + 2 * h / 3},
                        {l + 2 * w / 3, b},
                        {l + w / 3, b},
                        {l, t + 2 * h / 3}});
    case ShapeDiamond:
        return polygon({{l, t + h / 2}, {l + w / 2, t}, {r, t + h / 2}, {l + w / 2, b}});
    case ShapeHouse:
        return polygon({{l, t + h / 2}, {l + w / 2, t}, {r, t + h / 2}, {r, b}, {l, b}});
    case ShapeHexagon:
        return polygon({{l, t + h / 2},
                        {l + w / 3, t},
                        {l + 2 * w / 3, t},
                        {r, t + h / 2},
                        {l + 2 * w / 3, b},
                        {l + w / 3, b}});
    case ShapeEllipse:
        return {{Part::Oval, rect}};
    case ShapeFlatEllipse:
        return {{Part::Oval, flat}};
    case ShapeRings:
        return {{Part::Oval, rect}, {Part::Oval, rect.Shrunk(2)}, {Part::Oval, rect.Shrunk(4)}};
    case ShapeSquareWithDiamond:
        return Figure{{Part::Box, rect.Shrunk(w / 6)}} + FigureOf(ShapeDiamond, rect);
    case ShapePlus:
        return box(l, t + h / 4, r, b - h / 4) + box(l + w / 4, t, r - w / 4, b);
    case ShapeArrowLeft:
        return box(l + 3, t + h / 3, r, b - h / 3) +
               FigureOf(ShapeTriangleLeft, CRect(l, t, l + headDepth, b));
    case ShapeArrowRight:
        return box(l, t + h / 4, r, b - h / 4) + FigureOf(ShapeTriangleRight, CRect(r - headDepth, t, r, b));
    case ShapeArrowUp:
        return box(l + w / 4, t, r - w / 4, b) + FigureOf(ShapeTriangleUp, CRect(l, t, r, t + headDepth));
    case ShapeArrowDown:
        return box(l + w / 4, t, r - w / 4, b) + FigureOf(ShapeTriangleDown, CRect(l, b - headDepth, r, b));
    case ShapeArrowTopLeft:
        return polygon({{l, t + h / 4}, {l + w / 4, t}, {r, b - h / 4}, {r - w / 4, b}}) +
               polygon({{l, t}, {l + w / 2, t}, {l, t + h / 2}});
    case ShapeFlower:
        return box(l + w / 3, t + h / 3, r - w / 3, b - h / 3, Part::Oval) +
               box(l + w / 4, t, r - w / 4, b - h / 2, Part::Oval) +
               box(l + w / 4, t + h / 2, r - w / 4, b, Part::Oval) +
               box(l + w / 2, t + h / 4, r, b - h / 4, Part::Oval) +
               box(l, t + h / 4, r - w / 2, b - h / 4, Part::Oval);
    case ShapeDartLeft:
        return polygon({{l, t + h / 2}, {r, t}, {l + w / 2, t + h / 2}, {r, b}});
    case ShapeDartRight:
        return polygon({{l, t}, {r, t + h / 2}, {l, b}, {l + w / 2, t + h / 2}});
    }
    return {};
}

void Draw(HDC dc, const Part& part)
{
    const auto [l, t, r, b] = part.rect;
    switch (part.kind) {
    case Part::Box:
        Rectangle(dc, l, t, r, b);
        break;
    case Part::RoundBox:
        RoundRect(dc, l, t, r, b, 5, 5);
        break;
    case Part::Oval:
        Ellipse(dc, l, t, r, b);
        break;
    case Part::Polygon:
        Polygon(dc, part.points.data(), int(part.points.size()));
        break;
    }
}

std::vector<Gdiplus::Point> GdiplusPoints(const Part& part)
{
    std::vector<Gdiplus::Point> points;
    for (const POINT& point : part.points) points.emplace_back(point.x, point.y);
    return points;
}

} // namespace

void DrawShape(HDC dc, COLORREF outline, COLORREF fill, int type, const RECT& rect, bool noFill)
{
    const CPen pen(CreatePen(PS_SOLID, 1, outline)), petalPen(CreatePen(PS_SOLID, 1, fill));
    const CBrush brush(CreateSolidBrush(fill));
    const SelectGuard oldPen(dc, pen);
    const SelectGuard oldBrush(dc, type == ShapeRings ? GetStockObject(NULL_BRUSH)
                                   : noFill           ? GetCurrentObject(dc, OBJ_BRUSH)
                                                      : HGDIOBJ(brush));
    for (const Part& part : FigureOf(type, rect)) {
        Draw(dc, part);
        if (type == ShapeFlower) SelectObject(dc, petalPen); // not for the centre, which is first
    }
}

void DrawPolygon(HDC dc, COLORREF outline, COLORREF fill, std::span<const POINT> points, bool noFill)
{
    const CPen pen(CreatePen(PS_SOLID, 1, outline));
    const CBrush brush(CreateSolidBrush(fill));
    const SelectGuard oldPen(dc, pen);
    const SelectGuard oldBrush(dc, noFill ? GetCurrentObject(dc, OBJ_BRUSH) : HGDIOBJ(brush));
    Polygon(dc, points.data(), int(points.size()));
}

void DrawShapeGdiplus(Gdiplus::Graphics& graphics, const Gdiplus::Brush& brush, Gdiplus::FillMode fillMode,
                      const Gdiplus::Rect& rect, int type)
{
    if (type == ShapeRectangle || type == ShapeFlatRectangle) {
        graphics.FillRectangle(&brush, rect);
        return;
    }
    if (type == ShapeArrowTopLeft) return;
    const Figure figure = FigureOf(type, CRect(rect.X, rect.Y, rect.GetRight(), rect.GetBottom()));
    if (figure.empty() || figure.back().kind != Part::Polygon) return;
    const auto points = GdiplusPoints(figure.back());
    graphics.FillPolygon(&brush, points.data(), int(points.size()), fillMode);
}

void DrawShapeGdiplusOnDC(HDC dc, COLORREF outline, int width, int type, const RECT& rect)
{
    if (width < 1 || (type >= ShapeRoundRectangle && type <= ShapeFlatRoundRectangle)) return;
    Gdiplus::Graphics graphics(dc);
    const Gdiplus::Pen pen(Gdiplus::Color(GetRValue(outline), GetGValue(outline), GetBValue(outline)),
                           Gdiplus::REAL(width));
    for (const Part& part : FigureOf(type == ShapeFlatEllipse ? int(ShapeEllipse) : type, rect)) {
        if (part.kind == Part::Polygon) {
            const auto points = GdiplusPoints(part);
            graphics.DrawPolygon(&pen, points.data(), int(points.size()));
        } else if (part.kind == Part::Oval) {
            graphics.DrawEllipse(&pen, GdiplusRect(part.rect));
        } else {
            graphics.DrawRectangle(&pen, GdiplusRect(part.rect));
        }
    }
}
