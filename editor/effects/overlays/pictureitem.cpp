#include "editor/effects/overlays/pictureitem.h"

#include <cmath>

#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

constexpr int largestLayer = 4096, lightInMask = 200;

// Shapes are opaque grey images: white where the picture is.
int ShareOf(Pixel shape)
{
    return Blue(shape);
}

FloatPoint Direction(Anchor anchor)
{
    return anchor >= 0 && anchor < 9 ? FloatPoint{float(anchor % 3 - 1), float(anchor / 3 - 1)}
                                     : FloatPoint{};
}

PixelImage Keyed(const PixelImage& picture, ColorRef color, int level)
{
    const float band = level / 100.f;
    bool within[3][256];
    for (int channel = 0; channel < 3; ++channel) {
        const int key = color >> 8 * channel & 255;
        for (int value = 0; value < 256; ++value)
            within[channel][value] = value >= int(key - 100.0 * band) && value <= int(key + 100.0 * band);
    }
    PixelImage keyed = picture.Copy(true);
    MapPixels(keyed, [&](Pixel pixel) {
        return within[0][Red(pixel)] && within[1][Green(pixel)] && within[2][Blue(pixel)] ? clearWhite
                                                                                          : pixel;
    });
    return keyed;
}

// The mask lies in its rectangle, and nothing shows around that.
PixelImage ShapeOfMask(const PixelImage& mask, const PixelRect& percent, int width, int height)
{
    PixelImage decided(mask.Width(), mask.Height());
    FillPixels(decided, [&](int x, int y) {
        const Pixel pixel = Mix(opaqueWhite, mask.At(x, y), Alpha(mask.At(x, y)));
        return std::max({Red(pixel), Green(pixel), Blue(pixel)}) < lightInMask ? opaqueBlack : opaqueWhite;
    });
    PixelImage shape = PixelImage::Filled(width, height, opaqueBlack);
    DrawScaled(shape, shape.Bounds().Part(percent), decided);
    return shape;
}

PixelImage CutToShape(const PixelImage& picture, const PixelImage& shape)
{
    PixelImage cut(picture.Width(), picture.Height(), true);
    FillPixels(cut, [&](int x, int y) {
        return WithAlpha(picture.At(x, y), Alpha(picture.At(x, y)) * ShareOf(shape.At(x, y)) / 255);
    });
    return cut;
}

// How far the pixels of and around a shape are from it, up to a limit.
class Distances
{
public:
    Distances(const PixelImage& shape, int limit)
        : limit(limit), width(shape.Width()),
          upright(size_t(width) * (shape.Height() + 2 * limit), uint8_t(limit))
    {
        for (int y = 0; y < shape.Height(); ++y)
            for (int x = 0; x < width; ++x)
                if (ShareOf(shape.Row(y)[x]) >= 128) upright[size_t(y + limit) * width + x] = 0;
        const auto spread = [&](size_t to, size_t from) {
            upright[to] = std::min<int>(upright[to], upright[from] + 1);
        };
        for (size_t i = width; i < upright.size(); ++i) spread(i, i - width);
        for (size_t i = upright.size() - width; i-- > 0;) spread(i, i + width);
    }

    // In the shape's coordinates, at most the limit outside it.
    float At(int x, int y) const
    {
        const uint8_t* row = &upright[size_t(y + limit) * width];
        int least = limit * limit;
        for (int away = 0; away * away < least; ++away)
            for (const int column : {x - away, x + away})
                if (column >= 0 && column < width)
                    least = std::min(least, away * away + row[column] * row[column]);
        return std::sqrt(float(least));
    }

private:
    const int limit, width;
    std::vector<uint8_t> upright; // within each column
};

// The border follows the shape on its outside and fades over its blur. The result is larger by a margin.
PixelImage WithBorder(const PixelImage& picture, const PixelImage& shape, const OutlineStyle& border,
                      float scale)
{
    const float width = std::min(border.distance * scale, 150.f),
                blur = std::clamp(border.blur * scale, 0.f, 50.f);
    const int margin = int(width + blur / 2) + 2, alpha = AlphaOfPercent(100 - border.transparency);
    const Distances distances(shape, margin);
    PixelImage framed(picture.Width() + 2 * margin, picture.Height() + 2 * margin, true);

    const Pixel first = FromColorRef(border.color), second = FromColorRef(border.secondColor);
    const FloatPoint center = FloatRect::Of(framed.Bounds()).Center(), side = Direction(border.direction);
    const FloatPoint toSide{side.x * center.x, side.y * center.y};
    const LinearGradient across(center + toSide, first, center - toSide, second);
    FillPixels(framed, [&](int x, int y) {
        const int inX = x - margin, inY = y - margin;
        const bool over = picture.Bounds().Contains(inX, inY);
        if (over && ShareOf(shape.At(inX, inY)) == 255) return picture.At(inX, inY);
        const float distance = distances.At(inX, inY);
        const float covered = std::clamp((width + 1 + blur / 2 - distance) / (1 + blur), 0.f, 1.f);
        const Pixel color = side == FloatPoint{}
                                ? Mix(first, second, ClampByte(Truncated(distance / width * 255)))
                                : across(x, y);
        return AlphaBlendOver(WithAlpha(color, int(alpha * covered)), over ? picture.At(inX, inY) : 0);
    });
    return framed;
}

// The shadow of all that is opaque in the picture. It is larger by a margin.
PixelImage ShadowOf(const PixelImage& picture, const OutlineStyle& shadow, float scale)
{
    const int radius = Truncated(shadow.blur * scale + 0.5), margin = radius > 0 ? 10 : 0;
    PixelImage result(picture.Width() + 2 * margin, picture.Height() + 2 * margin, true);
    const Pixel color = FromColorRef(shadow.color, AlphaOfPercent(100 - shadow.transparency));
    FillPixels(result, [&](int x, int y) {
        const bool over = picture.Bounds().Contains(x - margin, y - margin);
        return WithAlpha(color, over ? Alpha(picture.At(x - margin, y - margin)) * Alpha(color) / 255 : 0);
    });
    if (radius > 0) GaussianBlurEffect{radius}.Apply(result);
    return result;
}

// Where a layer lies that is larger than the picture at the place by the same margin on all sides.
PixelRect Around(const PixelRect& place, const PixelImage& inner, const PixelImage& outer)
{
    return place.Shrunk((inner.Width() - outer.Width()) / 2);
}

Transform TurnOf(const MovedOverlay& place, const PictureStyle& style)
{
    const int quarters = style.quarterTurns > 0 && style.quarterTurns < 4 ? style.quarterTurns : 0;
    Transform turn = Transform::Turn(place.angle + 90.0 * quarters, FloatRect::Of(place.rect).Center());
    if (place.angle == 0) turn.origin = {std::round(turn.origin.x), std::round(turn.origin.y)}; // stays sharp
    return turn;
}

} // namespace

void DrawPictureItem(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                     const PictureStyle& style, const MaskLibrary& masks, float scale)
{
    if (!picture.IsValid() || place.rect.IsEmpty() || place.opacity <= 0) return;
    const Transform turn = TurnOf(place, style);
    const PixelImage* mask = masks.Picture(style.mask.name);
    if (!mask && style.keyLevel <= 0 && style.border.distance <= 0 && style.shadow.distance <= 0 &&
        !style.flipHorizontal && !style.flipVertical)
        return DrawTransformed(target, place.rect, turn, picture, place.opacity);

    PixelRect rect = place.rect;
    const int width = std::min(rect.Width(), largestLayer), height = std::min(rect.Height(), largestLayer);
    PixelImage layer = style.keyLevel > 0
                           ? Scaled(Keyed(picture, style.keyColor, style.keyLevel), width, height)
                           : Scaled(picture, width, height);
    if (!layer.IsValid()) return;
    layer.Flip(style.flipHorizontal, style.flipVertical);

    PixelImage shape = mask ? ShapeOfMask(*mask, style.mask.rect, width, height) : PixelImage();
    if (mask) layer = CutToShape(layer, shape);
    if (style.border.distance > 0) {
        if (!mask) shape = PixelImage::Filled(width, height, opaqueWhite);
        PixelImage framed = WithBorder(layer, shape, style.border, scale);
        rect = Around(rect, layer, framed);
        layer = std::move(framed);
    }
    if (style.shadow.distance > 0) {
        // It falls the same way however the picture is turned; one that falls nowhere shows all around.
        const PixelImage shadow = ShadowOf(layer, style.shadow, scale);
        const FloatPoint direction = Direction(style.shadow.direction);
        const int distance = Truncated(style.shadow.distance * scale + 0.5);
        DrawTransformed(target, Around(rect, layer, shadow).Shrunk(direction == FloatPoint{} ? -distance : 0),
                        turn.Then(Transform::Move(direction * float(distance))), shadow, place.opacity);
    }
    DrawTransformed(target, rect, turn, layer, place.opacity);
}
