/*
 * Combines existing pixel effects into variants and offers helpers for tables, planes, texts and
 * points. The image functions change their argument in place. Where an effect needs room or must
 * not touch some channels, it runs on a temporary image, and just the wanted part is copied back.
 */
#include "spare/editor/effects/effectvariants.h"

#include <cmath>
#include <numeric>

#include "editor/effects/overlays/imagetexts.h"
#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

void OverlayTexture(PixelImage& image, const PixelImage& pattern, int amount, bool keepAlpha)
{
    if (!pattern.IsValid()) return;
    FillPixels(image, [&](int x, int y) {
        const Pixel grain = pattern.At(x % pattern.Width(), y % pattern.Height());
        // The amount replaces the pattern's own alpha, so transparent places in the pattern are
        // blended like the others.
        const Pixel pixel = image.At(x, y),
                    mixed = AlphaBlendOver(pixel, WithAlpha(grain, ClampByte(amount)));
        return keepAlpha ? WithAlpha(mixed, Alpha(pixel)) : mixed;
    });
}

void BlurOntoNothing(PixelImage& image, int radius)
{
    // The margin is as wide as the blur reaches, so the edges mix with transparent pixels. Cutting
    // out `place` afterwards restores the original size.
    const int margin = GaussianBlurEffect{radius}.HalfWidth();
    PixelImage wide = PixelImage::Filled(image.Width() + 2 * margin, image.Height() + 2 * margin, clearWhite);
    const PixelRect place = image.Bounds().Moved(margin, margin);
    DrawScaled(wide, place, image);
    GaussianBlurEffect{radius}.Apply(wide);
    image = wide.Part(place).Copy();
}

void BlurAlpha(PixelImage& image, int radius)
{
    // The copy is given an alpha channel, and its blurred colours are dropped.
    PixelImage blurred = image.Copy(true);
    GaussianBlurEffect{radius}.Apply(blurred);
    FillPixels(image, [&](int x, int y) { return WithAlpha(image.At(x, y), Alpha(blurred.Row(y)[x])); });
}

LookupTableEffect EqualizingTable(const std::array<LevelCounts, 3>& counts, int levels)
{
    // For each level, the number of pixels that have this level or a lower one.
    std::array<LevelCounts, 3> upTo;
    for (int channel = 0; channel < 3; ++channel)
        std::partial_sum(counts[channel].begin(), counts[channel].end(), upTo[channel].begin());
    const int steps = std::clamp(levels, 2, 256) - 1;
    return LookupTableEffect([&](int channel, int level) {
        const int64_t total = upTo[channel].back();
        // With 5 levels there are 4 steps. If 60 of 100 pixels are at or below a level, 4 * 60 /
        // 100 gives step 2, which becomes 127. A channel without any counts keeps its levels.
        return total ? int(steps * upTo[channel][level] / total) * 255 / steps : level;
    });
}

void FilterPlane(const SobelEdgeFilter& filter, uint8_t* plane, int width, int height)
{
    PixelImage image(width, height);
    // The byte lands in the blue channel, from which the result is read back below. The rows of
    // the plane follow each other without padding.
    FillPixels(image, [=](int x, int y) { return Pixel(plane[size_t(y) * width + x]); });
    filter.Apply(image);
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < width; ++x) *plane++ = uint8_t(Blue(image.Row(y)[x]));
}

FloatPoint OutToCircle(FloatPoint point)
{
    const float longer = std::max(std::abs(point.x), std::abs(point.y));
    // The origin has no direction and would lead to a division by zero, so it is returned as it
    // is.
    return longer > 0 ? point * (std::hypot(point.x, point.y) / longer) : point;
}

void DrawTextsOnImage(PixelImage& image, std::span<const FloatRect> rects, std::span<const CString> texts)
{
    // Surplus rectangles or texts are ignored.
    for (size_t i = 0; i < rects.size() && i < texts.size(); ++i) {
        const FloatRect box = FloatRect::Of(image.Bounds()).Part(rects[i]);
        WriteText(
            image, {box.x > image.Width() ? 0 : box.x, box.y},
            {texts[i], {{}, "Arial"}, 32 * pixelsOfPoint, Truncated(box.width), Truncated(box.height), 1},
            Argb(255, 255, 0, 0));
    }
}

void PlacePointsAtAngle(const PixelRect& rect, std::span<FloatPoint> points, double radians)
{
    const int centerX = rect.left + rect.Width() / 2, centerY = rect.top + rect.Height() / 2;
    for (FloatPoint& point : points) {
        const float distance = std::hypot(point.x - centerX, point.y - centerY);
        // With the centre at 50, 50 and an angle of 0, the point 80, 90 has the distance 50 and
        // moves to 100, 50. Because y grows downwards, larger angles turn clockwise. The results
        // are truncated to whole pixels.
        point = {float(Truncated(std::cos(radians) * distance + centerX)),
                 float(Truncated(std::sin(radians) * distance + centerY))};
    }
}
