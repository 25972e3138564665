// Frame effects that draw lines, shapes, pictures and texts.
#include <cmath>

#include "editor/effects/frames/effecttype.h"
#include "editor/effects/overlays/imagetexts.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// Draws a black and a white line along the top and left edge of each cell, then part of a circle
// near each crossing. Lines and circles advance by the same cell size, so they stay aligned.
void BevelledGrid(const EffectCall& call, const GridSettings& settings)
{
    const auto [left, top, right, bottom] = call.rect;
    // A damaged project may contain any numbers.
    const int size = settings.circleSize, columns = std::max<int>(settings.columns, 1),
              rows = std::max<int>(settings.rows, 1);
    // The division drops the remainder, which stays at the right and bottom as a strip without
    // lines of its own. A width of 100 with 8 columns gives cells of 12 and leaves 4 pixels.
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
    // Only a part of each circle is visible, which makes it look pressed in.
    const auto arc = [&](int x, int y, int shown, float diameter, Pixel color) {
        // The shown square is smaller than the circle, so the right and bottom parts are cut off.
        // With size 5, the black circle is 8 wide, but only its first 5 pixels can appear. The
        // square is also cut to the frame, because circles at the left and top edge may begin
        // outside: with `left` 0 and size 5, `x` is -2.
        Coverage::Outlined({EllipseFigure({x + 0.5f, y + 0.5f, diameter, diameter})}, 1,
                           PixelRect::At(x, y, shown, shown).Common(call.frame.Bounds()))
            .Paint(call.frame, color);
    };
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const int x = left + column * width - size / 2, y = top + row * height - size / 2;
            arc(x, y, size, size + 3.f, opaqueBlack);
            // Both circles end at the same right and bottom edge, `x` + size + 3.5 across. The
            // white one is one pixel larger, so it runs outside the black one at the upper left.
            arc(x - 1, y - 1, size + 2, size + 4.f, opaqueWhite);
        }
}

void FilmStrip(const EffectCall& call, const FilmStripSettings&)
{
    // All measures derive from this unit. A height of 210 gives 10: holes of 20 by 10 pixels, one
    // every 30 pixels. Below a height of 21 the unit is 0 and the holes have no size.
    const int unit = call.rect.Height() / 21;
    const auto punch = [&](float x, float y, Pixel color) {
        const PixelRect hole = PixelRect::At(int(x), int(y), 2 * unit, unit);
        const int corner = unit > 4 ? 1 : 0;
        // The two fills overlap in a cross, which leaves out the four corner pixels and makes the
        // hole look rounded. Holes up to 4 pixels high keep their corners.
        call.frame.Fill({hole.left + corner, hole.top, hole.right - corner, hole.bottom}, color);
        call.frame.Fill({hole.left, hole.top + corner, hole.right, hole.bottom - corner}, color);
    };
    const float left = unit / 2.f, right = call.rect.right - left - 2 * unit;
    for (int row = 0; row < 21; ++row) {
        // The shadow moves one pixel further for every four rows, because `punch` cuts off the
        // fractions. Up to row 3 the left holes hide theirs completely; from row 4 on, a white
        // edge shows below them.
        const float y = float(call.rect.top + row * 3 * unit), shadow = row * 0.25f;
        // White has to come before black, which then covers everything except the shifted edge. On
        // the left the shadow only moves down, on the right also sideways.
        punch(left, y + shadow, opaqueWhite);
        punch(left, y, opaqueBlack);
        punch(right + shadow, y + shadow, opaqueWhite);
        punch(right, y, opaqueBlack);
    }
}

void Clock(const EffectCall& call, const ClockSettings& settings)
{
    // Shows how long the film has been running. The time of day would differ between the preview and the
    // film.
    const int seconds = int(call.positionMs / 1000);
    // Hours aren't wrapped at 24, while minutes and seconds are at 60. A position of 3,725,000 ms
    // is 3725 seconds and gives 01:02:05.
    const CString text = Format("%02d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    const TextFont font = FromStored(settings.font).Usable();
    // The sign of the stored height is dropped, so -20 and 20 give the same size.
    const float emSize = std::abs(float(font.height)) * pixelsOfPoint;
    // The line is 1.4 times as high as the font, but at least 30 pixels: a size of 50 gives 70, a
    // size of 10 gives 30. The text's top is computed from this height, so a larger font grows
    // upwards from the bottom edge.
    const int height = std::max(30, Truncated(emSize * 1.4));
    WriteText(call.frame, {call.rect.left + 30.f, call.rect.bottom - 10.f - height},
              {text, font, emSize, call.rect.Width(), height, 1}, FromColorRef(settings.textColor));
}

void LightSpot(const EffectCall& call, const LightSpotSettings& settings)
{
    // The size is a percentage of the width in both directions, so the spot stays round in any
    // frame. With the default settings, a frame of 640 by 480 gets a box of 128 by 128 whose upper
    // left corner, not its centre, is at 64, 48.
    const int size = PercentOf(call.frame.Width(), settings.size), alpha = AlphaOfPercent(settings.opacity);
    const FloatRect box = FloatRect::Of(PixelRect::At(
        PercentOf(call.frame.Width(), settings.x), PercentOf(call.frame.Height(), settings.y), size, size));
    // Both ends of the mix have the same alpha, so only the grey level changes across the spot.
    // The bounds keep the drawing inside the frame when the stored place is outside.
    Coverage::Filled({EllipseFigure(box)}, call.frame.Bounds()).PaintWith(call.frame, [&](int x, int y) {
        return Mix(Argb(alpha, 255, 255, 255), Argb(alpha, 200, 200, 200), int(Outwards(box, x, y) * 255));
    });
}

// If `angle` is set, the picture rotates by that angle thirty times per second.
void PictureOverlay(const EffectCall& call, const BadgeSettings& settings)
{
    const PixelRect percent{settings.left, settings.top, settings.right, settings.bottom};
    if (!call.library.defaultImage || percent.IsEmpty()) return;
    const PixelRect place = call.frame.Bounds().Part(percent);
    // The angle follows from the position alone, so seeking to a position shows the same picture
    // as playing up to it. With 10 degrees, the picture is turned by 10 at 0 ms, by 20 from 34 ms
    // on, and by 310 at 1000 ms. With 0 degrees the product stays 0.
    const Transform turn = Transform::Turn(settings.degrees * (std::floor(call.positionMs * 0.03) + 1),
                                           FloatRect::Of(place).Center());
    DrawTransformed(call.frame, place, turn, *call.library.defaultImage, AlphaOfPercent(settings.opacity));
}

// The properties that all shapes have.
struct Shape
{
    // The end values are passed as width and height. In a rectangle of 200 by 100, the values 10,
    // 10, 20, 20 give a box at 20, 10 that is 40 wide and 20 high. The opacity goes only into the
    // line colour, not into the fill.
    Shape(const EffectCall& call, const LineSettings& settings, ColorRef fillColor = 0)
        : box(PixelRect::At(
              PercentOf(call.rect.Width(), settings.startX), PercentOf(call.rect.Height(), settings.startY),
              PercentOf(call.rect.Width(), settings.endX), PercentOf(call.rect.Height(), settings.endY))),
          exact(FloatRect::Of(box)), lineWidth(settings.width),
          lineColor(FromColorRef(settings.color, AlphaOfPercent(settings.opacity))),
          fillColor(FromColorRef(fillColor))
    {
    }
    Shape(const EffectCall& call, const ShapeSettings& settings) : Shape(call, settings, settings.fillColor)
    {
    }

    void Draw(PixelImage& frame, const Figure& figure) const
    {
        // The fill comes last, so it covers whatever part of the line lies inside the figure.
        if (box.IsEmpty()) return;
        OutlineFigure(frame, figure, float(lineWidth), lineColor);
        FillFigure(frame, figure, fillColor);
    }
    // Draws sharp corners. One half of the line is inside the rectangle.
    void Outline(PixelImage& frame, const PixelRect& rect) const
    {
        // An odd width puts the extra pixel outside: a line of 5 reaches 3 pixels out and 2 in, a
        // line of 6 reaches 3 both ways.
        const PixelRect outer = rect.Shrunk(-(lineWidth + 1) / 2), inner = outer.Shrunk(lineWidth);
        Figures figures{RectangleFigure(FloatRect::Of(outer))};
        // The inner rectangle is the hole in the line. If the line is too thick to leave one, the
        // whole outer rectangle is filled.
        if (!inner.IsEmpty()) figures.push_back(RectangleFigure(FloatRect::Of(inner)));
        // The test uses `rect` because `outer` has grown by the line and may have an area even if
        // `rect` has none.
        if (!rect.IsEmpty()) Coverage::Filled(figures, frame.Bounds()).Paint(frame, lineColor);
    }

    // `exact` is initialized from `box`, and members are initialized in the order of their
    // declaration, so `box` has to stay before it.
    PixelRect box;
    FloatRect exact;
    int lineWidth;
    Pixel lineColor, fillColor;
};

void Line(const EffectCall& call, const LineSettings& settings)
{
    const Shape shape(call, settings);
    // For a line, the end values are a point, although `Shape` keeps them as width and height. The
    // box may therefore be empty for a visible line, for example one that ends at the top edge, so
    // it isn't tested here.
    const FloatPoint from{shape.exact.x, shape.exact.y}, to{shape.exact.width, shape.exact.height},
        along = to - from;
    // Without a length there is no direction, and the division below would be by zero.
    if (from == to) return;
    // This vector is perpendicular to the line and half as long as the line is wide. For a line
    // along 30, 40 with width 6, the factor is 3 / 50 and the result -2.4, 1.8, whose length is 3.
    // Adding and subtracting it gives the four corners, listed in order around the line.
    const FloatPoint aside =
        FloatPoint{-along.y, along.x} * (shape.lineWidth / 2.f / std::hypot(along.x, along.y));
    FillFigure(call.frame, {from + aside, to + aside, to - aside, from - aside}, shape.lineColor);
}

void Box(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    shape.Outline(call.frame, shape.box);
    // Filling after the outline covers the inner half of the line, so the outer half is what
    // remains.
    call.frame.Fill(shape.box, shape.fillColor);
}

// Fills the rectangle with the colour and returns its previous content.
PixelImage TakeArea(const EffectCall& call, Pixel color)
{
    // The copy has to be taken before the fill, which overwrites the same pixels.
    PixelImage taken = call.Area().Copy();
    call.frame.Fill(call.rect, color);
    return taken;
}

void PictureInBox(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    // The argument is evaluated before the call, so the rectangle is already filled when the
    // scaled picture is drawn over it.
    DrawScaled(call.frame, shape.box, TakeArea(call, shape.fillColor));
}

void Ellipse(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    shape.Draw(call.frame, EllipseFigure(shape.exact));
}

void PictureInEllipse(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    const PixelImage picture = TakeArea(call, shape.fillColor);
    // An empty rectangle leaves no picture, and its size is the divisor below.
    if (!picture.IsValid()) return;
    // The picture isn't scaled but repeated from the corner of the frame: if it is 200 wide,
    // column 210 shows its column 10. Limiting the ellipse to the frame keeps the coordinates from
    // being negative.
    Coverage::Filled({EllipseFigure(shape.exact)}, call.frame.Bounds())
        .PaintWith(call.frame,
                   [&](int x, int y) { return picture.At(x % picture.Width(), y % picture.Height()); });
}

void Pie(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    shape.Draw(call.frame, PieFigure(shape.exact, 240, 300));
}

void PieRing(const EffectCall& call, const ShapeSettings& settings)
{
    const Shape shape(call, settings);
    const float width = shape.exact.width / 3, height = shape.exact.height / 3;
    const auto pie = [&](const FloatRect& box) {
        return Coverage::Filled({PieFigure(box, 240, 300)}, call.frame.Bounds());
    };
    Coverage ring = pie(shape.exact);
    // The hole is the middle third of the box, so it has the same centre and the same angles. A
    // box of 30 by 30 at 10, 10 loses a piece of 10 by 10 at 20, 20.
    ring.Subtract(pie({shape.exact.x + width, shape.exact.y + height, width, height}));
    ring.Paint(call.frame, shape.fillColor);
}

void Border(const EffectCall& call, const LineSettings& settings)
{
    const Shape shape(call, settings);
    const PixelImage picture = TakeArea(call, opaqueBlack);
    shape.Outline(call.frame, call.rect);
    // The picture shrinks by the full line width, but only half of the line is inside the
    // rectangle. With a width of 20, the line covers 10 pixels inside, and 10 black pixels remain
    // between it and the picture.
    DrawScaled(call.frame, call.rect.Shrunk(shape.lineWidth), picture);
}

constexpr ColorRef magenta = 0xFF00FF;
// The first braces initialize the `LineSettings` base, the empty ones `unused1`, and the last
// value is the fill colour.
constexpr ShapeSettings newShape{
    {.startX = 10, .startY = 10, .endX = 20, .endY = 20, .width = 6, .color = magenta, .opacity = 100},
    {},
    magenta};

// Filled shapes have no line, so its rows are disabled. The border has a fixed place, so those rows are.
std::vector<EffectRow> ShapeRows(bool hasLine, bool hasPlace)
{
    // The offsets are measured in `LineSettings` but also fit `ShapeSettings`, whose base comes
    // first. The two rows of the line must stay in front, because the loop below tells them apart
    // by index.
    std::vector<EffectRow> rows{
        {"Alpha", &LineSettings::opacity, 0, 100},  {"Line Width", &LineSettings::width, 1, 100},
        {"Start X", &LineSettings::startX, 0, 100}, {"Start Y", &LineSettings::startY, 0, 100},
        {"End X", &LineSettings::endX, 0, 100},     {"End Y", &LineSettings::endY, 0, 100}};
    for (size_t i = 0; i < rows.size(); ++i) rows[i].isRead = i < 2 ? hasLine : hasPlace;
    return rows;
}

} // namespace

std::vector<EffectType> DrawnEffects()
{
    // Effects that use only the fill colour get `filledRows`; their line settings stay in the
    // block but can't be edited.
    const std::vector<EffectRow> lineRows = ShapeRows(true, true), filledRows = ShapeRows(false, true);
    constexpr unsigned filledShape = UsesRect | PlacedBySettings | Covers;
    // Each entry holds the id, the traits, the routine, the settings of a new effect and its rows.
    // An entry with `nullptr` isn't offered and draws nothing, but its settings can still be
    // looked up.
    return {
        {EffectId::BevelledGrid,
         UsesRect,
         BevelledGrid,
         GridSettings{.circleSize = 5, .columns = 8, .rows = 8},
         {{"Circle Size", &GridSettings::circleSize, 1, 20},
          {"Columns", &GridSettings::columns, 2, 20},
          {"Rows", &GridSettings::rows, 2, 20}}},
        {EffectId::FilmStrip,
         UsesRect,
         FilmStrip,
         FilmStripSettings{.size = 11},
         {EffectRow("Size", &FilmStripSettings::size, 1, 20).Unread(),
          EffectRow("Speed", &FilmStripSettings::speed, -100, 100).Unread(),
          EffectRow("Border", &FilmStripSettings::border, EffectRow::YesNo, 1).Unread(),
          EffectRow("Vertical", &FilmStripSettings::vertical, EffectRow::YesNo, 1).Unread()}},
        {EffectId::Clock,
         UsesRect,
         Clock,
         ClockSettings{},
         {{"Font", &ClockSettings::font, EffectRow::Font},
          {"Font Color", &ClockSettings::textColor, EffectRow::Color},
          EffectRow("Alignment", &ClockSettings::align, EffectRow::Place, 8).Unread()}},
        {EffectId::LightSpot,
         0,
         LightSpot,
         LightSpotSettings{.opacity = 30, .x = 10, .y = 10, .size = 20},
         {{"Percent", &LightSpotSettings::opacity, 1, 100}, {"Radius", &LightSpotSettings::size, 2, 100}}},
        {EffectId::Badge,
         Covers,
         PictureOverlay,
         BadgeSettings{.opacity = 100, .left = 10, .top = 10, .right = 30, .bottom = 30},
         {{"Alpha", &BadgeSettings::opacity, 0, 100},
          {"Left", &BadgeSettings::left, 0, 100},
          {"Top", &BadgeSettings::top, 0, 100},
          {"Right", &BadgeSettings::right, 0, 100},
          {"Bottom", &BadgeSettings::bottom, 0, 100}}},
        {EffectId::Line, UsesRect, Line,
         LineSettings{.startX = 10,
                      .startY = 10,
                      .endX = 70,
                      .endY = 15,
                      .width = 6,
                      .color = magenta,
                      .opacity = 100},
         lineRows},
        {EffectId::Rectangle, filledShape, Box, newShape, lineRows},
        {EffectId::PictureInBox, UsesRect | MovesPixels, PictureInBox, newShape, filledRows},
        {EffectId::Ellipse, filledShape, Ellipse, newShape, lineRows},
        {EffectId::Peephole, UsesRect | MovesPixels, PictureInEllipse, newShape, filledRows},
        {EffectId::FreeShape1, 0, nullptr, newShape, lineRows},
        {EffectId::FreeShape2, 0, nullptr, newShape, lineRows},
        {EffectId::Pie, filledShape, Pie, newShape, lineRows},
        {EffectId::PieSlice, filledShape, Pie, newShape, lineRows},
        {EffectId::Ring, UsesRect | PlacedBySettings, PieRing, newShape, filledRows},
        {EffectId::OpenRing, UsesRect | PlacedBySettings, PieRing, newShape, filledRows},
        {EffectId::Border, UsesRect | MovesPixels, Border,
         LineSettings{.startX = 10,
                      .startY = 10,
                      .endX = 80,
                      .endY = 80,
                      .width = 20,
                      .color = magenta,
                      .opacity = 100},
         ShapeRows(true, false)},
    };
}
