// Frame effects that draw lines, shapes, pictures and text on the frame.
#include <cmath>
#include <ctime>

#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/overlays/imagetexts.h"
#include "editor/effects/pixels/scaling.h"

namespace {

void BevelledGrid(const EffectCall& call)
{
    const auto [left, top, right, bottom] = call.rect;
    const int size = call[0], columns = call[4], rows = call[8];
    const int width = call.rect.Width() / columns, height = call.rect.Height() / rows;
    if (call.rect.IsEmpty()) return;
    for (int y = top, row = 0; row < rows; ++row, y += height) {
        call.frame.Fill({left, y, right + 1, y + 1}, opaqueBlack);
        call.frame.Fill({left, y + 1, right + 1, y + 2}, opaqueWhite);
    }
    for (int x = left, column = 0; column < columns; ++column, x += width) {
        call.frame.Fill({x, top, x + 1, bottom + 1}, opaqueBlack);
        call.frame.Fill({x + 1, top, x + 2, bottom + 1}, opaqueWhite);
    }
    // Circles that are larger than what is shown of them look pressed in.
    const auto arc = [&](int x, int y, int shown, float diameter, Pixel color) {
        Coverage::Outlined({EllipseFigure({x + 0.5f, y + 0.5f, diameter, diameter})}, 1,
                           PixelRect::At(x, y, shown, shown).Common(call.frame.Bounds()))
            .Paint(call.frame, color);
    };
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int x = left + column * width - size / 2, y = top + row * height - size / 2;
            arc(x, y, size, size + 3.f, opaqueBlack);
            arc(x - 1, y - 1, size + 2, size + 4.f, opaqueWhite);
        }
}

void FilmStrip(const EffectCall& call)
{
    const int unit = call.rect.Height() / 21;
    const auto punch = [&](float x, float y, Pixel color) {
        const PixelRect hole = PixelRect::At(int(x), int(y), 2 * unit, unit);
        const int corner = unit > 4 ? 1 : 0;
        call.frame.Fill({hole.left + corner, hole.top, hole.right - corner, hole.bottom}, color);
        call.frame.Fill({hole.left, hole.top + corner, hole.right, hole.bottom - corner}, color);
    };
    const float left = unit / 2.f, right = call.rect.right - left - 2 * unit;
    for (int row = 0; row < 21; ++row) {
        const float y = float(call.rect.top + row * 3 * unit), shadow = row * 0.25f;
        punch(left, y + shadow, opaqueWhite);
        punch(left, y, opaqueBlack);
        punch(right + shadow, y + shadow, opaqueWhite);
        punch(right, y, opaqueBlack);
    }
}

void Clock(const EffectCall& call)
{
    char text[16];
    const time_t now = std::time(nullptr);
    std::strftime(text, sizeof text, "%H:%M:%S", std::localtime(&now));
    const TextFont font = FromStored(call.params.Get<StoredTextFont>(12)).Usable();
    const float emSize = std::abs(float(font.height)) * pixelsOfPoint;
    const int height = std::max(30, Truncated(emSize * 1.4));
    WriteText(call.frame, {call.rect.left + 30.f, call.rect.bottom - 10.f - height},
              {text, font, emSize, call.rect.Width(), height, 1}, FromColorRef(call.params.Get(152)));
}

void LightSpot(const EffectCall& call)
{
    const int size = PercentOf(call.frame.Width(), call[12]), alpha = AlphaOfPercent(call[0]);
    const FloatRect box = FloatRect::Of(PixelRect::At(PercentOf(call.frame.Width(), call[4]),
                                                      PercentOf(call.frame.Height(), call[8]), size, size));
    Coverage::Filled({EllipseFigure(box)}, call.frame.Bounds()).PaintWith(call.frame, [&](int x, int y) {
        return Mix(Argb(alpha, 255, 255, 255), Argb(alpha, 200, 200, 200), int(Outwards(box, x, y) * 255));
    });
}

// With an angle it turns on by that much thirty times a second.
void PictureOverlay(const EffectCall& call)
{
    const PixelRect percent{call[28], call[32], call[36], call[40]};
    if (!call.library.defaultImage || percent.IsEmpty()) return;
    const PixelRect place = call.frame.Bounds().Part(percent);
    const Transform turn =
        Transform::Turn(call[8] * (std::floor(call.positionMs * 0.03) + 1), FloatRect::Of(place).Center());
    DrawTransformed(call.frame, place, turn, *call.library.defaultImage, AlphaOfPercent(call[12]));
}

// The settings that all the shapes have. Their box is measured from the frame's corner, in percent of the
// rectangle's size.
struct Shape
{
    explicit Shape(const EffectCall& call)
        : box(PixelRect::At(
              PercentOf(call.rect.Width(), call.Real(0)), PercentOf(call.rect.Height(), call.Real(4)),
              PercentOf(call.rect.Width(), call.Real(8)), PercentOf(call.rect.Height(), call.Real(12)))),
          exact(FloatRect::Of(box)), lineWidth(call[16]),
          lineColor(FromColorRef(call.params.Get(20), AlphaOfPercent(call[24]))),
          fillColor(FromColorRef(call.params.Get(80)))
    {
    }

    void Draw(PixelImage& frame, const Figure& figure) const
    {
        if (box.IsEmpty()) return;
        OutlineFigure(frame, figure, float(lineWidth), lineColor);
        FillFigure(frame, figure, fillColor);
    }
    // With sharp corners, half inside and half outside.
    void Outline(PixelImage& frame, const PixelRect& rect) const
    {
        const PixelRect outer = rect.Shrunk(-(lineWidth + 1) / 2), inner = outer.Shrunk(lineWidth);
        Figures figures{RectangleFigure(FloatRect::Of(outer))};
        if (!inner.IsEmpty()) figures.push_back(RectangleFigure(FloatRect::Of(inner)));
        if (!rect.IsEmpty()) Coverage::Filled(figures, frame.Bounds()).Paint(frame, lineColor);
    }

    PixelRect box;
    FloatRect exact;
    int lineWidth;
    Pixel lineColor, fillColor;
};

void Line(const EffectCall& call)
{
    const Shape shape(call);
    const FloatPoint from{shape.exact.x, shape.exact.y}, to{shape.exact.width, shape.exact.height},
        along = to - from;
    if (from == to) return;
    const FloatPoint aside =
        FloatPoint{-along.y, along.x} * (shape.lineWidth / 2.f / std::hypot(along.x, along.y));
    FillFigure(call.frame, {from + aside, to + aside, to - aside, from - aside}, shape.lineColor);
}

void Box(const EffectCall& call)
{
    const Shape shape(call);
    shape.Outline(call.frame, shape.box);
    call.frame.Fill(shape.box, shape.fillColor);
}

// What the rectangle showed; it has the colour now.
PixelImage TakeArea(const EffectCall& call, Pixel color)
{
    PixelImage taken = call.Area().Copy();
    call.frame.Fill(call.rect, color);
    return taken;
}

void PictureInBox(const EffectCall& call)
{
    const Shape shape(call);
    DrawScaled(call.frame, shape.box, TakeArea(call, shape.fillColor));
}

void Ellipse(const EffectCall& call)
{
    const Shape shape(call);
    shape.Draw(call.frame, EllipseFigure(shape.exact));
}

void PictureInEllipse(const EffectCall& call)
{
    const Shape shape(call);
    const PixelImage picture = TakeArea(call, shape.fillColor);
    if (!picture.IsValid()) return;
    Coverage::Filled({EllipseFigure(shape.exact)}, call.frame.Bounds())
        .PaintWith(call.frame,
                   [&](int x, int y) { return picture.At(x % picture.Width(), y % picture.Height()); });
}

void Pie(const EffectCall& call)
{
    const Shape shape(call);
    shape.Draw(call.frame, PieFigure(shape.exact, 240, 300));
}

void PieRing(const EffectCall& call)
{
    const Shape shape(call);
    const float width = shape.exact.width / 3, height = shape.exact.height / 3;
    const auto pie = [&](const FloatRect& box) {
        return Coverage::Filled({PieFigure(box, 240, 300)}, call.frame.Bounds());
    };
    Coverage ring = pie(shape.exact);
    ring.Subtract(pie({shape.exact.x + width, shape.exact.y + height, width, height}));
    ring.Paint(call.frame, shape.fillColor);
}

void Border(const EffectCall& call)
{
    const Shape shape(call);
    const PixelImage picture = TakeArea(call, opaqueBlack);
    shape.Outline(call.frame, call.rect);
    DrawScaled(call.frame, call.rect.Shrunk(shape.lineWidth), picture);
}

} // namespace

EffectRoutines DrawnRoutines()
{
    return {{5, BevelledGrid}, {17, FilmStrip}, {18, Clock},        {65, LightSpot}, {96, PictureOverlay},
            {97, Line},        {98, Box},       {99, PictureInBox}, {100, Ellipse},  {101, PictureInEllipse},
            {104, Pie},        {105, Pie},      {106, PieRing},     {107, PieRing},  {108, Border}};
}
