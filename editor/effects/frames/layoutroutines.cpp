// Frame effects that zoom, tile, mirror and rotate the picture.
#include <cmath>
#include <numbers>

#include "editor/effects/frames/effecttype.h"
#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/scaling.h"

namespace {

// Fills the frame with black and returns its previous content.
PixelImage TakeFrame(const EffectCall& call)
{
    PixelImage taken = call.frame.Copy();
    call.frame.Clear(opaqueBlack);
    return taken;
}

// Replaces the pixels instead of blending them, even if the picture is transparent.
void Replace(PixelImage& frame, const PixelRect& place, const PixelImage& picture)
{
    if (picture.IsValid() && picture.HasAlpha()) frame.Part(place).Clear(0);
    DrawScaled(frame, place, picture);
}

void EnlargeRect(const EffectCall& call)
{
    Replace(call.frame, call.frame.Bounds(), call.Area().Copy());
}

// Only uses the rectangle, not the settings.
void ZoomToRect(const EffectCall& call, const ZoomSettings&)
{
    EnlargeRect(call);
}

void Magnify(const EffectCall& call, const MagnifySettings& settings)
{
    const float factor = std::clamp(settings.factor, 0.f, 10.f);
    const int width = Truncated(call.frame.Width() * factor),
              height = Truncated(call.frame.Height() * factor);
    const PixelRect place =
        PixelRect::At(PercentOf(call.frame.Width() - width, settings.centerX),
                      PercentOf(call.frame.Height() - height, settings.centerY), width, height);
    DrawScaled(call.frame, place, TakeFrame(call));
}

void Window(const EffectCall& call, const LevelSettings& settings)
{
    const int inset = call.rect.Width() / settings.level;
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

// The last column and row get the remaining pixels.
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

void Tiles(const EffectCall& call, const CountSettings& settings)
{
    Tile(call.frame, settings.count, settings.count);
}

void VideoWall(const EffectCall& call, const CountSettings& settings)
{
    const int count = settings.count, width = call.frame.Width() / (count + 2),
              height = call.frame.Height() / count;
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

// Replaces a strip at that side by the mirrored pixels next to it. At most half of the frame can be mirrored.
void Mirror(const EffectCall& call, Side side, int percent)
{
    const bool upright = side == Left || side == Right;
    const int whole = upright ? call.frame.Width() : call.frame.Height();
    const int depth = std::min(PercentOf(whole, percent), whole / 2);
    const auto strip = [&](int fromSide) {
        const int start = side == Left || side == Top ? fromSide : whole - fromSide - depth;
        return upright ? PixelRect::At(start, 0, depth, call.frame.Height())
                       : PixelRect::At(0, start, call.frame.Width(), depth);
    };
    PixelImage mirrored = call.frame.Part(strip(depth)).Copy();
    mirrored.Flip(upright, !upright);
    Replace(call.frame, strip(0), mirrored);
}

void MirrorLeftOrRight(const EffectCall& call, const MirrorStripSettings& settings)
{
    Mirror(call, settings.side == 0 ? Left : Right, settings.depth);
}

void MirrorTopOrBottom(const EffectCall& call, const MirrorStripSettings& settings)
{
    Mirror(call, settings.side == 1 ? Top : Bottom, settings.depth);
}

void MirrorAnySide(const EffectCall& call, const MirrorStripSettings& settings)
{
    Mirror(call, Side(settings.side), settings.depth);
}

template<bool leftToRight, bool topToBottom>
void FlipFrame(const EffectCall& call)
{
    call.frame.Flip(leftToRight, topToBottom);
}

void FlipEitherWay(const EffectCall& call, const FlipSettings& settings)
{
    call.frame.Flip(settings.leftToRight != 0, settings.leftToRight == 0);
}

void TurnAndFlip(const EffectCall& call, const TurnSettings& settings)
{
    const int type = settings.type;
    if (type > 7) return;
    if (type & 1) call.frame = call.frame.TurnedClockwise();
    const bool halfTurn = type & 2, flipped = type & 4;
    call.frame.Flip(halfTurn != flipped, halfTurn);
}

void Tilt(const EffectCall& call, const TiltSettings& settings)
{
    const int width = call.frame.Width(), height = call.frame.Height(), middleX = width / 2,
              middleY = height / 2;
    const bool upright = settings.upright != 0;
    const double angle = settings.degrees * std::numbers::pi / 180;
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

void Squeeze(const EffectCall& call, const SqueezeSettings& settings)
{
    const int width = call.frame.Width(), height = call.frame.Height();
    DrawScaled(call.frame, {PercentOf(width, settings.left), PercentOf(height, settings.top), width, height},
               TakeFrame(call));
}

void Rotate(const EffectCall& call, const RotateSettings& settings)
{
    const FloatPoint center{float(call.rect.left + call.rect.Width() / 2),
                            float(call.rect.top + call.rect.Height() / 2)};
    DrawTransformed(call.frame, call.frame.Bounds(), Transform::Turn(settings.degrees, center),
                    TakeFrame(call));
}

} // namespace

std::vector<EffectType> LayoutEffects()
{
    const std::vector<EffectRow> countRows{{"Level", &CountSettings::count, 2, 100}};
    const std::vector<EffectRow> stripRows{{"Level", &MirrorStripSettings::depth, 1, 50}};
    return {
        {EffectId::Zoom,
         UsesRect | MovesPixels,
         ZoomToRect,
         ZoomSettings{.rate = 100},
         {EffectRow("Tilt", &ZoomSettings::tilt, 0, 2000).Unread(), {"Scale", &ZoomSettings::rate, 0, 100}}},
        {EffectId::CloseUp, UsesRect | MovesPixels, EnlargeRect},
        {EffectId::Window,
         UsesRect | MovesPixels,
         Window,
         LevelSettings{14},
         {{"Level", &LevelSettings::level, 3, 20}}},
        {EffectId::Reflection, UsesRect | MovesPixels, Reflection},
        {EffectId::VideoWall, MovesPixels, VideoWall, CountSettings{6}, countRows},
        {EffectId::Tiles, MovesPixels, Tiles, CountSettings{4}, countRows},
        {EffectId::FlipVertical, MovesPixels, FlipFrame<false, true>},
        {EffectId::FlipHorizontal, MovesPixels, FlipFrame<true, false>},
        {EffectId::UpsideDown, MovesPixels, FlipFrame<true, true>},
        {EffectId::MirrorRight, MovesPixels, MirrorLeftOrRight, MirrorStripSettings{.side = 47, .depth = 30},
         stripRows},
        {EffectId::MirrorBottom, MovesPixels, MirrorTopOrBottom, MirrorStripSettings{.side = 48, .depth = 30},
         stripRows},
        {EffectId::Flip,
         MovesPixels,
         FlipEitherWay,
         FlipSettings{},
         {{"Horizontal", &FlipSettings::leftToRight, EffectRow::YesNo, 1}}},
        {EffectId::QuarterTurn, MovesPixels, TurnAndFlip, TurnSettings{.type = 1}},
        {EffectId::Tilt,
         MovesPixels,
         Tilt,
         TiltSettings{.degrees = 30},
         {{"Vertical", &TiltSettings::upright, EffectRow::YesNo, 1},
          {"Angle", &TiltSettings::degrees, 1, 360}}},
        {EffectId::Squeeze,
         MovesPixels,
         Squeeze,
         SqueezeSettings{.left = 30, .top = 30},
         {{"X", &SqueezeSettings::left, 0, 100}, {"Y", &SqueezeSettings::top, 0, 100}}},
        {EffectId::Rotate,
         UsesRect | MovesPixels,
         Rotate,
         RotateSettings{30},
         {{"Angle", &RotateSettings::degrees, 0, 360}}},
        {EffectId::MosaicWall, MovesPixels, Tiles, CountSettings{3}, countRows},
        {EffectId::Magnify,
         MovesPixels,
         Magnify,
         MagnifySettings{.factor = 2, .centerX = 50, .centerY = 50},
         {{"Zoom", &MagnifySettings::factor, 0, 10},
          {"Center X", &MagnifySettings::centerX, 1, 100},
          {"Center Y", &MagnifySettings::centerY, 1, 100}}},
        {EffectId::Mirror,
         MovesPixels,
         MirrorAnySide,
         MirrorStripSettings{.depth = 30},
         {{"Mirror Type", &MirrorStripSettings::side, 0, 3}, {"Level", &MirrorStripSettings::depth, 1, 50}}},
    };
}
