/*
 * Draws a picture with its colour key, flips, mask, border, shadow and rotation. DrawPictureItem
 * first works on an upright layer: it keys, scales and flips the picture, cuts it to the mask and
 * lays it on its border. Rotation comes last, when the shadow and then the layer are drawn into
 * the target. Border and shadow enlarge an image equally on each side, so its rectangle has to
 * grow with it to keep the centre in place.
 */
#include "editor/effects/overlays/pictureitem.h"

#include <cmath>

#include "editor/effects/pixels/coverage.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/recentvalues.h"

namespace {

// The brightest channel decides: (200, 0, 0) counts as white, (199, 199, 199) as black.
constexpr int lightInMask = 200;

// Masks are opaque grey images, in which white parts show the picture.
int ShareOf(Pixel shape)
{
    return Blue(shape);
}

FloatPoint Direction(Anchor anchor)
{
    // 5 gives (5 % 3 - 1, 5 / 3 - 1) = (1, 0), the right side. Both 4 and an index outside the
    // grid give (0, 0), no direction.
    return anchor >= 0 && anchor < 9 ? FloatPoint{float(anchor % 3 - 1), float(anchor / 3 - 1)}
                                     : FloatPoint{};
}

PixelImage Keyed(const PixelImage& picture, ColorRef color, int level)
{
    // Level 25 gives a band of 25 steps either way: a key channel of 128 matches 103 to 153. All
    // three channels have to match.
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

// Places the mask in its rectangle. Everything around it is hidden.
PixelImage ShapeOfMask(const PixelImage& mask, const PixelRect& percent, int width, int height)
{
    PixelImage decided(mask.Width(), mask.Height());
    FillPixels(decided, [&](int x, int y) {
        // Blending with white makes transparent parts count as white. Deciding before scaling
        // leaves greys just at the scaled edges.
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

// Returns the distance of each pixel in and around the shape to the shape, up to the margin. Pixels that the
// shape covers partly get a small distance, so that curves are smooth.
std::vector<float> DistancesFrom(const PixelImage& shape, int margin)
{
    const int width = shape.Width() + 2 * margin, side = 2 * margin + 1;
    std::vector<float> distances(size_t(width) * (shape.Height() + 2 * margin), float(margin)), around;
    for (int y = -margin; y <= margin; ++y)
        for (int x = -margin; x <= margin; ++x) around.push_back(std::sqrt(float(x * x + y * y)));
    // Outside counts as uncovered, so the border also follows the image's own edges.
    const auto share = [&](int x, int y) {
        return shape.Bounds().Contains(x, y) ? ShareOf(shape.At(x, y)) : 0;
    };
    for (int y = 0; y < shape.Height(); ++y)
        for (int x = 0; x < shape.Width(); ++x) {
            if (share(x, y) < 16) continue;
            distances[size_t(y + margin) * width + x + margin] = 0;
            // Inner pixels can be skipped, because some edge pixel is nearer to everything
            // outside.
            if (std::min({share(x - 1, y), share(x + 1, y), share(x, y - 1), share(x, y + 1)}) >= 128)
                continue;
            // Less cover counts as further away: 51 of 255 adds 0.8.
            const float off = 1 - share(x, y) / 255.f;
            for (int row = 0; row < side; ++row) {
                // The pixel is at (x + margin, y + margin) here, so its square starts at (x, y)
                // and stays within the array.
                float* line = &distances[size_t(y + row) * width + x];
                for (int i = 0; i < side; ++i) line[i] = std::min(line[i], around[row * side + i] + off);
            }
        }
    return distances;
}

// Draws the border around the shape, fading out over its blur. The result is larger by a margin.
PixelImage BorderOf(const PixelImage& shape, const OutlineStyle& border, float scale)
{
    const float width = std::min(border.distance * scale, 120.f),
                blur = std::clamp(border.blur * scale, 0.f, 40.f);
    // The margin has to exceed width + 1 + blur / 2, where the cover below reaches 0. With a width
    // of 5 and a blur of 4, it is 9, and the border is solid up to distance 3 and gone at 8.
    const int margin = int(width + blur / 2) + 2, alpha = AlphaOfPercent(100 - border.transparency);
    const std::vector<float> distances = DistancesFrom(shape, margin);
    PixelImage rim(shape.Width() + 2 * margin, shape.Height() + 2 * margin, true);

    const Pixel first = FromColorRef(border.color), second = FromColorRef(border.secondColor);
    const FloatPoint center = FloatRect::Of(rim.Bounds()).Center(), side = Direction(border.direction);
    // The first colour starts at the side or corner of the direction: 2 runs from top right to
    // bottom left. For 4, both ends coincide, so the colours follow the distance from the shape
    // instead.
    const FloatPoint toSide{side.x * center.x, side.y * center.y};
    const LinearGradient across(center + toSide, first, center - toSide, second);
    FillPixels(rim, [&](int x, int y) {
        // Keeps the border from showing through a transparent picture. Partly covered pixels do
        // get it, so that the smooth edge has no gap.
        if (shape.Bounds().Contains(x - margin, y - margin) &&
            ShareOf(shape.At(x - margin, y - margin)) == 255)
            return clearWhite;
        const float distance = distances[size_t(y) * rim.Width() + x];
        const float covered = std::clamp((width + 1 + blur / 2 - distance) / (1 + blur), 0.f, 1.f);
        const Pixel color = side == FloatPoint{}
                                ? Mix(first, second, ClampByte(Truncated(distance / width * 255)))
                                : across(x, y);
        return WithAlpha(color, int(alpha * covered));
    });
    return rim;
}

// Draws the shadow of the opaque parts. The result is larger by a margin.
PixelImage ShadowOf(const PixelImage& picture, const OutlineStyle& shadow, float scale)
{
    // In a film that is larger than the project, the radius can be larger than GaussianBlurEffect reaches.
    constexpr int gaussianReach = 10, mostRadius = 120;
    // Rounded and capped: a blur of 10 at scale 2 gives a radius of 20, which takes the wide blur
    // and a margin of 30.
    const int radius = Truncated(std::min(shadow.blur * scale + 0.5f, float(mostRadius)));
    const bool isWide = radius > gaussianReach;
    const int margin = isWide ? radius * 3 / 2 : radius > 0 ? gaussianReach : 0;
    PixelImage result(picture.Width() + 2 * margin, picture.Height() + 2 * margin, true);
    const Pixel color = FromColorRef(shadow.color, AlphaOfPercent(100 - shadow.transparency));
    FillPixels(result, [&](int x, int y) {
        const bool over = picture.Bounds().Contains(x - margin, y - margin);
        return WithAlpha(color, over ? Alpha(picture.At(x - margin, y - margin)) * Alpha(color) / 255 : 0);
    });
    if (isWide)
        WideBlurEffect{radius / 2.0}.Apply(result);
    else if (radius > 0)
        GaussianBlurEffect{radius}.Apply(result);
    return result;
}

// Returns the place for `layer`, which is larger than `other` by the same margin on all sides.
PixelRect Around(const PixelRect& place, const PixelImage& layer, const PixelImage& other)
{
    // Takes the place of the first image and returns that of the second: widths of 120 and 100
    // shrink it by 10 on each side. The other way round, it grows.
    return place.Shrunk((layer.Width() - other.Width()) / 2);
}

// A picture's border and shadow, which are slow to draw but the same in every frame.
struct Surroundings
{
    // Holds everything that the constructor reads. A new setting that changes the drawing has to
    // be added here, or a cached image with another setting is used.
    struct Key
    {
        bool operator==(const Key&) const = default;

        SharedImage mask;
        PixelRect maskRect, size;
        OutlineStyle border, shadow;
        float scale;
    };

    explicit Surroundings(const Key& key)
    {
        const PixelImage white = PixelImage::Filled(key.size.Width(), key.size.Height(), opaqueWhite);
        // The images then stay empty, and WithFrameAndShadow returns its picture unchanged.
        if (!white.IsValid()) return;
        // The order matters: the border follows the shape, and the shadow is drawn from a picture
        // that already has both.
        if (key.mask) shape = ShapeOfMask(*key.mask, key.maskRect, white.Width(), white.Height());
        if (key.border.distance > 0) border = BorderOf(key.mask ? shape : white, key.border, key.scale);
        if (key.shadow.distance > 0)
            shadow = ShadowOf(WithFrameAndShadow(white.Copy()), key.shadow, key.scale);
    }

    // Returns the picture, cut to the mask, with its border.
    PixelImage WithFrameAndShadow(PixelImage picture) const
    {
        if (shape.IsValid()) picture = CutToShape(picture, shape);
        if (!border.IsValid()) return picture;
        PixelImage framed = border.Copy();
        DrawScaled(framed, Around(framed.Bounds(), framed, picture), picture);
        return framed;
    }

    PixelImage shape, border, shadow; // the shadow is that of an opaque picture
};

Transform TurnOf(const MovedOverlay& place, const PictureStyle& style)
{
    const int quarters = style.quarterTurns > 0 && style.quarterTurns < 4 ? style.quarterTurns : 0;
    Transform turn = Transform::Turn(place.angle + 90.0 * quarters, FloatRect::Of(place.rect).Center());
    if (place.angle == 0) turn.origin = {std::round(turn.origin.x), std::round(turn.origin.y)}; // sharp
    return turn;
}

} // namespace

void DrawPictureItem(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                     const PictureStyle& style, const MaskLibrary& masks, float scale)
{
    if (!picture.IsValid() || place.rect.IsEmpty() || place.opacity <= 0) return;
    const Transform turn = TurnOf(place, style);
    const SharedImage mask = masks.Picture(style.mask.name);
    if (!mask && style.keyLevel <= 0 && style.border.distance <= 0 && style.shadow.distance <= 0 &&
        !style.flipHorizontal && !style.flipVertical)
        return DrawTransformed(target, place.rect, turn, picture, place.opacity);

    const PixelRect size = SizeFor(place.rect);
    const int width = size.Width(), height = size.Height();
    // The key comes before scaling, which would mix its colour into neighbouring pixels that then
    // no longer match.
    PixelImage layer = style.keyLevel > 0
                           ? Scaled(Keyed(picture, style.keyColor, style.keyLevel), width, height)
                           : Scaled(picture, width, height);
    if (!layer.IsValid()) return;
    // Comes before the mask and the border, which therefore aren't mirrored.
    layer.Flip(style.flipHorizontal, style.flipVertical);
    // Has to be read before the border adds transparent pixels of its own.
    const bool opaque = !layer.HasAlpha();

    static RecentValues<Surroundings::Key, std::shared_ptr<const Surroundings>, 6> recent;
    const Surroundings::Key key{mask, style.mask.rect, layer.Bounds(), style.border, style.shadow, scale};
    const auto surroundings = recent.Get(key, [&] { return std::make_shared<const Surroundings>(key); });
    layer = surroundings->WithFrameAndShadow(std::move(layer));
    const PixelRect rect = place.rect.Shrunk((width - layer.Width()) / 2);
    if (style.shadow.distance > 0) {
        // The shadow's direction doesn't rotate with the picture. Without one, it is visible on all sides.
        const PixelImage own = opaque ? PixelImage() : ShadowOf(layer, style.shadow, scale);
        // The cached shadow is that of an opaque picture. One with transparent parts needs its own
        // in each frame.
        const PixelImage& shadow = opaque ? surroundings->shadow : own;
        const FloatPoint direction = Direction(style.shadow.direction);
        // Rounded to whole pixels: 5 at scale 1.5 gives 8. Without a direction, the shadow grows
        // by this on each side instead of moving.
        const int distance = Truncated(style.shadow.distance * scale + 0.5);
        DrawTransformed(target, Around(rect, layer, shadow).Shrunk(direction == FloatPoint{} ? -distance : 0),
                        turn.Then(Transform::Move(direction * float(distance))), shadow, place.opacity);
    }
    DrawTransformed(target, rect, turn, layer, place.opacity);
}

PixelRect ReachOfPictureItem(PixelRect rect, const PictureStyle& style, float scale)
{
    if (rect.IsEmpty()) return {};
    if (style.quarterTurns == 1 || style.quarterTurns == 3) {
        // Swaps the sides about the centre: 100 x 60 at (0, 0) becomes 60 x 100 at (20, -20),
        // before the extra pixel.
        const int longer = (rect.Width() - rect.Height()) / 2;
        rect = PixelRect::At(rect.left + longer, rect.top - longer, rect.Height(), rect.Width()).Shrunk(-1);
    }
    // The shadow's reach is added to that of the border, which casts it too. A distance of 4 with
    // a blur of 2 adds 4 + 3 + 2 = 9 pixels at scale 1.
    for (const OutlineStyle& outline : {style.border, style.shadow})
        if (outline.distance > 0)
            rect = rect.Shrunk(-Truncated((outline.distance + 1.5f * outline.blur) * scale + 2));
    return rect;
}
