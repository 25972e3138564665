#include "spare/editor/effects/effectvariants.h"

#include <cmath>
#include <numeric>

#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

void OverlayTexture(PixelImage& image, const PixelImage& pattern, int amount, bool keepAlpha)
{
    if (!pattern.IsValid()) return;
    FillPixels(image, [&](int x, int y) {
        const Pixel grain = pattern.At(x % pattern.Width(), y % pattern.Height());
        const Pixel pixel = image.At(x, y),
                    mixed = AlphaBlendOver(pixel, WithAlpha(grain, ClampByte(amount)));
        return keepAlpha ? WithAlpha(mixed, Alpha(pixel)) : mixed;
    });
}

void BlurOntoNothing(PixelImage& image, int radius)
{
    const int margin = GaussianBlurEffect{radius}.HalfWidth();
    PixelImage wide = PixelImage::Filled(image.Width() + 2 * margin, image.Height() + 2 * margin, clearWhite);
    const PixelRect place = image.Bounds().Moved(margin, margin);
    DrawScaled(wide, place, image);
    GaussianBlurEffect{radius}.Apply(wide);
    image = wide.Part(place).Copy();
}

void BlurAlpha(PixelImage& image, int radius)
{
    PixelImage blurred = image.Copy(true);
    GaussianBlurEffect{radius}.Apply(blurred);
    FillPixels(image, [&](int x, int y) { return WithAlpha(image.At(x, y), Alpha(blurred.Row(y)[x])); });
}

LookupTableEffect EqualizingTable(const std::array<LevelCounts, 3>& counts, int levels)
{
    std::array<LevelCounts, 3> upTo;
    for (int channel = 0; channel < 3; ++channel)
        std::partial_sum(counts[channel].begin(), counts[channel].end(), upTo[channel].begin());
    const int steps = std::clamp(levels, 2, 256) - 1;
    return LookupTableEffect([&](int channel, int level) {
        const int64_t total = upTo[channel].back();
        return total ? int(steps * upTo[channel][level] / total) * 255 / steps : level;
    });
}

FloatPoint OutToCircle(FloatPoint point)
{
    const float longer = std::max(std::abs(point.x), std::abs(point.y));
    return longer > 0 ? point * (std::hypot(point.x, point.y) / longer) : point;
}
