/*
 * Finds edges from the eight neighbours of a pixel and adds repeatable noise. Edges are read from
 * a copy, as the image is overwritten; noise needs just the pixel itself and random numbers seeded
 * by row.
 */
#include "editor/effects/pixels/filters/imagefilters.h"

#include <algorithm>
#include <span>

#include "editor/effects/pixels/randomnumbers.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/sampling.h"

namespace {

Pixel EdgeStrengths(const PixelImage& image, int x, int y)
{
    if (!image.Bounds().Shrunk(1).Contains(x, y)) return 0;
    const auto at = [&](int dx, int dy) { return ChannelsOf(image.Row(y + dy)[x + dx]); };
    // The differences along the two diagonals serve both directions: their sum goes into the
    // vertical one, their difference into the horizontal one.
    const Channels falling = at(1, 1) - at(-1, -1), rising = at(-1, 1) - at(1, -1);
    const Channels down = falling + rising + (at(0, 1) - at(0, -1)) * 2.f;
    const Channels across = falling - rising + (at(1, 0) - at(-1, 0)) * 2.f;
    return PixelOf(_mm_sqrt_ps(down * down + across * across));
}

} // namespace

void SobelEdgeFilter::Apply(PixelImage& image) const
{
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const Pixel edges = EdgeStrengths(copy, x, y), pixel = copy.Row(y)[x];
        return EachChannel(pixel, [&](auto channel) {
            return blend ? (channel(edges) + channel(pixel)) / 2 : 255 - channel(edges);
        });
    });
}

void AddRandomNoise(PixelImage& image, int amount, int64_t seed)
{
    amount = std::clamp(amount, -1000, 1000);
    ForEachRow(image.Bounds(), [&](int y) {
        RandomNumbers random(seed, y);
        for (Pixel& pixel : std::span(image.Row(y), image.Width())) {
            const Pixel dice = random.Next();
            pixel = EachChannel(pixel, [&](auto channel) {
                // One random pixel feeds the channels. Amount 100 changes a level by -50 to 50.
                return ClampByte(channel(pixel) + (2 * channel(dice) - 255) * amount / 510);
            });
        }
    });
}
