// Frame effects that zoom, tile, mirror and turn the picture.
#include <cmath>
#include <numbers>

#include "editor/effects/frames/effectroutine.h"
#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// What the frame showed; it is black now.
PixelImage TakeFrame(const EffectCall& call)
{
    PixelImage taken = call.frame.Copy();
    call.frame.Clear(opaqueBlack);
    return taken;
}

// Where the picture is translucent, what was there before does not shine through.
void Replace(PixelImage& frame, const PixelRect& place, const PixelImage& picture)
{
    if (picture.IsValid() && picture.HasAlpha()) frame.Part(place).Clear(0);
    DrawScaled(frame, place, picture);
}

void ZoomToRect(const EffectCall& call)
{
    Replace(call.frame, call.frame.Bounds(), call.Area().Copy());
}

// The centre, in percent, is the point that stays in place.
void ZoomByFactor(const EffectCall& call)
{
    const int width = Truncated(call.frame.Width() * call.Real(0)),
              height = Truncated(call.frame.Height() * call.Real(0));
    const PixelRect place = PixelRect::At(PercentOf(call.frame.Width() - width, call[4]),
                                          PercentOf(call.frame.Height() - height, call[8]), width, height);
    DrawScaled(call.frame, place, TakeFrame(call));
}

void Window(const EffectCall& call)
{
    const int inset = call.rect.Width() / call[0];
    const PixelRect outer = call.rect.Shrunk(inset), inner = outer.Shrunk(inset);
    const PixelImage shrunken = Scaled(call.frame, outer.Width(), outer.Height());
    if (!shrunken.IsValid()) return;
    const auto at = [](int x, int y) { return FloatPoint{float(x), float(y)}; };
    const Figure window{at(outer.left, outer.top),     at(inner.left, inner.top),
                        at(inner.right, inner.top),    at(outer.right, outer.top),
                        at(outer.right, outer.bottom), at(inner.right, inner.bottom),
                        at(inner.left, inner.bottom),  at(outer.left, outer.bottom)};
    call.frame.Clear(opaqueBlack);
    Coverage::Filled({window}, outer).PaintWith(call.frame, [&](int x, int y) {
        return shrunken.At(x - outer.left, y - outer.top);
    });
}

void Reflection(const EffectCall& call)
{
    const auto [left, top, right, bottom] = call.rect;
    const int side = call.rect.Width() / 5, height = call.rect.Height();
    const PixelRect panel{left + side, top + height / 12, right - side, bottom};
    PixelImage upper = call.frame.Part({panel.left, panel.top, panel.right, top + height / 2}).Copy();
    upper.Flip(true, false);
    DrawScaled(call.frame, panel, upper, 128);
}

// The last column and row take what the others leave.
void Tile(PixelImage& frame, int columns, int rows)
{
    const int width = frame.Width() / columns, height = frame.Height() / rows;
    const PixelImage tile = Scaled(frame, width, height);
    if (!tile.IsValid()) return;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            Replace(frame,
                    {column * width, row * height,
                     column + 1 < columns ? (column + 1) * width : frame.Width(),
                     row + 1 < rows ? (row + 1) * height : frame.Height()},
                    tile);
}

void Tiles(const EffectCall& call)
{
    Tile(call.frame, call[0], call[0]);
}

void VideoWall(const EffectCall& call)
{
    const int count = call[0], width = call.frame.Width() / (count + 2), height = call.frame.Height() / count;
    const PixelImage large = Scaled(call.frame, width * count, height * (count - 2));
    Tile(call.frame, count + 2, count);
    Replace(call.frame, large.Bounds().Moved(width, height), large);
}

enum Side
{
    Left,
    Top,
    Right,
    Bottom
};

// A strip at that side mirrors its neighbour.
void Mirror(const EffectCall& call, Side side)
{
    const bool upright = side == Left || side == Right;
    const int whole = upright ? call.frame.Width() : call.frame.Height();
    const int depth = PercentOf(whole, call[4]);
    if (2 * depth > whole) return;
    const auto strip = [&](int fromSide) {
        const int start = side == Left || side == Top ? fromSide : whole - fromSide - depth;
        return upright ? PixelRect::At(start, 0, depth, call.frame.Height())
                       : PixelRect::At(0, start, call.frame.Width(), depth);
    };
    PixelImage mirrored = call.frame.Part(strip(depth)).Copy();
    mirrored.Flip(upright, !upright);
    Replace(call.frame, strip(0), mirrored);
}

// 0 to 3 are quarter turns; 4 to 7 the same, then flipped left to right.
void TurnAndFlip(const EffectCall& call)
{
    const int type = call.Byte(0);
    if (type > 7) return;
    if (type & 1) call.frame = call.frame.TurnedClockwise();
    const bool halfTurn = type & 2, flipped = type & 4;
    call.frame.Flip(halfTurn != flipped, halfTurn);
}

void Tilt(const EffectCall& call)
{
    const int width = call.frame.Width(), height = call.frame.Height(), middleX = width / 2,
              middleY = height / 2;
    const bool upright = call[4] != 0;
    const double angle = call[0] * std::numbers::pi / 180;
    const float c = float(std::cos(angle) * (upright ? middleX : middleY));
    const float s = float(std::sin(angle) * (upright ? height / 4 : width / 4));
    const auto at = [](float x, float y) { return FloatPoint{std::trunc(x), std::trunc(y)}; };
    const FloatPoint upperLeft = upright ? at(middleX - c, c) : at(c, middleY - c);
    const FloatPoint upperRight = upright ? at(middleX - c, height - c) : at(width - c, middleY - c);
    const FloatPoint lowerLeft = upright ? at(middleX + c, s) : at(s, middleY + s);
    const Transform tilt{upperLeft, (upperRight - upperLeft) * (1.f / width),
                         (lowerLeft - upperLeft) * (1.f / height)};
    DrawTransformed(call.frame, call.frame.Bounds(), tilt, TakeFrame(call));
}

void Squeeze(const EffectCall& call)
{
    const int width = call.frame.Width(), height = call.frame.Height();
    DrawScaled(call.frame, {PercentOf(width, call[0]), PercentOf(height, call[4]), width, height},
               TakeFrame(call));
}

void Rotate(const EffectCall& call)
{
    const FloatPoint center{float(call.rect.left + call.rect.Width() / 2),
                            float(call.rect.top + call.rect.Height() / 2)};
    DrawTransformed(call.frame, call.frame.Bounds(), Transform::Turn(call[0], center), TakeFrame(call));
}

} // namespace

EffectRoutines LayoutRoutines()
{
    using Call = const EffectCall&;
    return {
        {zoomEffectId, ZoomToRect},
        {closeUpEffectId, ZoomToRect},
        {19, Window},
        {20, Reflection},
        {35, VideoWall},
        {36, Tiles},
        {44, [](Call call) { call.frame.Flip(false, true); }},
        {45, [](Call call) { call.frame.Flip(true, false); }},
        {46, [](Call call) { call.frame.Flip(true, true); }},
        {47, [](Call call) { Mirror(call, call.Byte(0) == 0 ? Left : Right); }},
        {48, [](Call call) { Mirror(call, call.Byte(0) == 1 ? Top : Bottom); }},
        {80, [](Call call) { call.frame.Flip(call[0] != 0, call[0] == 0); }},
        {81, TurnAndFlip},
        {82, Tilt},
        {84, Squeeze},
        {85, Rotate},
        {86, Tiles},
        {87, ZoomByFactor},
        {88, [](Call call) { Mirror(call, Side(call.Byte(0))); }},
    };
}
