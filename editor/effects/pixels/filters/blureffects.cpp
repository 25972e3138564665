/*
 * Blurs images by averaging pixels, and builds the glow and sketch effects from the sharp and the
 * blurred pixel together. WithBlurred carries the three effects with a small radius: it copies the
 * image, weighs the neighbours and lets a function combine both versions. WideBlurEffect works on
 * a reduced copy instead, and RadialBlurEffect averages samples on the way to a centre.
 */
#include "editor/effects/pixels/filters/blureffects.h"

#include <cmath>

#include "editor/effects/pixels/convolution.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/sampling.h"
#include "editor/effects/pixels/scaling.h"

namespace {

constexpr int farthestTap = 10, radialSamples = 16;

// The radius spans two standard deviations: for radius 10, a distance of 5 weighs exp(-0.5), about
// 0.61. Radius 0 counts as 1, which avoids a division by zero.
double GaussianWeight(int radius, int distance)
{
    const double scaled = distance / (std::max(radius, 1) / 2.0);
    return std::exp(-scaled * scaled / 2);
}

// The function calculates each pixel from the original and the blurred one.
template<class Function>
void WithBlurred(PixelImage& image, int radius, const Function& combine)
{
    const PixelImage sharp = image.Copy();
    if (!sharp.IsValid()) return;
    const int half = GaussianBlurEffect{radius}.HalfWidth();
    std::vector<double> weights;
    for (int distance = 0; distance <= half; ++distance) weights.push_back(GaussianWeight(radius, distance));
    const auto taps = [&](int size) {
        return Taps(size, size, 0, 1, half + 0.5,
                    [&](double distance) { return weights[size_t(std::abs(distance))]; });
    };
    Convolve(sharp, taps(sharp.Width()), taps(sharp.Height()), [&](int y, const Pixel* blurred) {
        std::transform(sharp.Row(y), sharp.Row(y) + sharp.Width(), blurred, image.Row(y), combine);
    });
}

// Returns the source positions of the samples for each position along one axis. -1 is outside.
std::vector<std::array<int, radialSamples>> WaysToCenter(int size, double offset, int strength)
{
    // Positions are in 65536ths of a pixel, hence 64 bits. Size 100 with offset 0 puts the centre
    // at 50, and offset 1 at 100.
    const int64_t center = int64_t(size * std::clamp(offset, -2.0, 2.0) * 32768) + size * int64_t(32768);
    std::vector<std::array<int, radialSamples>> ways(size);
    for (int from = 0; from < size; ++from) {
        int64_t away = from * int64_t(65536) - center;
        for (int& sample : ways[from]) {
            // Each step removes a share of the remaining distance, so the samples get closer
            // together towards the centre. Strength 1024 removes a sixteenth: 160 pixels become
            // 150, then about 140.6.
            away -= away / 16 * std::clamp(strength, 1, 16384) / 1024;
            const int64_t place = (away + center + 32768) / 65536;
            sample = place >= 0 && place < size ? int(place) : -1;
        }
    }
    return ways;
}

} // namespace

int GaussianBlurEffect::HalfWidth() const
{
    double total = 0, dropped = 0;
    for (int distance = -farthestTap; distance <= farthestTap; ++distance)
        total += GaussianWeight(radius, distance);
    // Drops the outermost pair of weights as long as the dropped ones together stay below 1/510 of
    // the total, which is half a level of 255. Radius 1 keeps one neighbour on each side, radius
    // 10 all ten.
    int half = farthestTap;
    while (half > 0 && (dropped += 2 * GaussianWeight(radius, half) / total) < 1 / 510.0) --half;
    return half;
}

void GaussianBlurEffect::Apply(PixelImage& image) const
{
    WithBlurred(image, radius, [](Pixel, Pixel blurred) { return blurred; });
}

// Blurs a reduced copy and enlarges it again. So each pixel is the average of a large area.
void WideBlurEffect::Apply(PixelImage& image) const
{
    constexpr double deviationInCopy = 4, reach = 3;
    // Deviation 20 shrinks the copy to a fifth and leaves a deviation of 4 there. Up to 4, nothing
    // shrinks.
    const double shrinking = std::max(deviation / deviationInCopy, 1.0);
    const auto shrunk = [=](int size) { return std::max(Truncated(size / shrinking + 0.5), 1); };
    PixelImage copy = Scaled(image, shrunk(image.Width()), shrunk(image.Height()));
    if (!copy.IsValid() || !(deviation > 0)) return;
    const double inCopy = deviation / shrinking;
    const auto taps = [=](int size) {
        return Taps(size, size, 0, 1, reach * inCopy + 1,
                    [=](double distance) { return std::exp(-distance * distance / (2 * inCopy * inCopy)); });
    };
    const PixelImage sharp = copy.Copy();
    Convolve(sharp, taps(sharp.Width()), taps(sharp.Height()),
             [&](int y, const Pixel* blurred) { std::copy_n(blurred, copy.Width(), copy.Row(y)); });
    const PixelImage blurred = Scaled(copy, image.Width(), image.Height());
    if (!blurred.IsValid()) return;
    ForEachRow(image.Bounds(), [&](int y) { std::copy_n(blurred.Row(y), blurred.Width(), image.Row(y)); });
}

void SoftGlowEffect::Apply(PixelImage& image) const
{
    const LookupTableEffect brighten = BrightnessContrastEffect(brightness, contrast);
    WithBlurred(image, radius, [&](Pixel sharp, Pixel blurred) {
        const Pixel glow = brighten(blurred);
        // Multiplies the inverted levels and inverts the product, so the result is never darker
        // than either: 100 and 100 give 161.
        return EachChannel(sharp, [&](auto channel) { return 255 - channel(~sharp) * channel(~glow) / 255; });
    });
}

void PencilSketchEffect::Apply(PixelImage& image) const
{
    const int amount = std::clamp(contrast, -100, 100);
    const LookupTableEffect tone = BrightnessContrastEffect(amount, -amount);
    WithBlurred(image, radius, [&](Pixel sharp, Pixel blurred) {
        // Divides by the blurred brightness, so even areas turn nearly white and darker details
        // remain. If the inverted blurred grey is 155, the divisor is 101: a level of 100 becomes
        // 253, and 50 becomes 126.
        return Gray(sharp, ClampByte(GrayLevel(sharp) * 256 / (256 - GrayLevel(~tone(blurred)))));
    });
}

void RadialBlurEffect::Apply(PixelImage& image) const
{
    const auto across = WaysToCenter(image.Width(), offsetX, strength);
    const auto down = WaysToCenter(image.Height(), offsetY, strength);
    const auto blur = [&](const auto& channelsOf, const auto& pixelOf) {
        RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
            auto sum = channelsOf(copy.Row(y)[x]);
            int count = 1;
            for (int i = 0; i < radialSamples; ++i) {
                // The bitwise or is negative if either index is -1, so samples outside count
                // neither in the sum nor in the divisor.
                if ((across[x][i] | down[y][i]) < 0) continue;
                sum += channelsOf(copy.Row(down[y][i])[across[x][i]]);
                ++count;
            }
            return pixelOf(sum / float(count));
        });
    };
    if (image.HasAlpha())
        blur([](Pixel pixel) { return Weighted(pixel); }, [](Channels mean) { return Unweighted(mean); });
    else
        blur([](Pixel pixel) { return ChannelsOf(pixel); }, [](Channels mean) { return PixelOf(mean); });
}
