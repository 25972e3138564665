/*
 * Changes the image of an ImageOperationHost according to an operation number. RunOperation looks
 * the number up in the operations table, whose entries call the helpers above it with fixed values
 * or with settings from the host. Operations that need a new size build a second image; Resize,
 * Rotate and ResizeCanvas keep the old one if the new one isn't valid. Some operations also update
 * other state of the host: Turn moves its points, and ReduceDepth adapts its transparent colour.
 */
#include "spare/editor/effects/imageoperationhost.h"

#include <cmath>
#include <functional>

#include "editor/effects/pixels/filters/blureffects.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/distortioneffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"
#include "editor/effects/pixels/filters/imageoperations.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/scaling.h"

namespace {

using Host = ImageOperationHost;

void SetTones(PixelImage& image, const std::function<double(int level)>& curve)
{
    // The curve gets a level from 0 to 255 and is applied alike to the three channels. Its result
    // is rounded to a byte, so it may slightly leave the range.
    LookupTableEffect([&](int, int level) { return RoundToByte(curve(level)); }).Apply(image);
}

void AddLight(PixelImage& image, int brightness, int contrast)
{
    LightEffect(brightness, contrast).Apply(image);
}

// `weights` is a square with an odd number of rows.
void ApplyKernel(PixelImage& image, const std::vector<int>& weights, int divisor, int offset)
{
    // The list holds the rows one after another, so 9 weights give a side of 3.
    const int side = int(std::sqrt(double(weights.size())));
    // Neighbours are read from the copy, because pixels of the image may already have been
    // replaced.
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const auto sum = [&](auto channel) {
            // With a side of 3, weight 5 belongs to the offset 5 % 3 - 1 = 1 in x and 5 / 3 - 1 =
            // 0 in y, which is the right neighbour. At the borders the coordinates leave the
            // image, and Nearest has to deal with them.
            int total = 0;
            for (int i = 0; i < side * side; ++i)
                total +=
                    weights[i] * channel(Nearest(copy, x + i % side - side / 2, y + i / side - side / 2));
            // A divisor of 0 counts as 1. The offset is added after the division and before the
            // limit to a byte.
            return ClampByte(total / (divisor ? divisor : 1) + offset);
        };
        return EachChannel(copy.Row(y)[x], sum);
    });
}

// The function selects each channel's new value from the sorted levels around the pixel.
void ApplyWindow(PixelImage& image, int side, const std::function<int(const std::vector<int>& levels)>& pick)
{
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        // An even side isn't centred: with 2, the offsets are -1 and 0, so the window covers the
        // pixel and its neighbours to the left and above. The list is filled anew for each
        // channel, so the channels are sorted independently and the result can be a colour that
        // none of the neighbours has.
        std::vector<int> levels(size_t(side * side));
        return EachChannel(copy.Row(y)[x], [&](auto channel) {
            for (int i = 0; i < side * side; ++i)
                levels[i] = channel(Nearest(copy, x + i % side - side / 2, y + i / side - side / 2));
            std::ranges::sort(levels);
            return pick(levels);
        });
    });
}

int Spread(const std::vector<int>& levels)
{
    // The difference between the highest and the lowest level. It relies on the list being sorted
    // and not empty.
    return levels.back() - levels.front();
}

// Stretches the used levels to the whole range, either those of each channel or those of the grey values.
// Ignores a part of the pixels at each end.
void StretchLevels(PixelImage& image, bool eachChannel, double ignoredPart)
{
    std::array<std::array<int64_t, 256>, 3> counts{};
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel pixel = image.Row(y)[x];
            const int levels[]{Red(pixel), Green(pixel), Blue(pixel)};
            // In the grey case the three channels count the same values, so they get the same
            // range and the hues don't drift apart.
            for (int channel = 0; channel < 3; ++channel)
                ++counts[channel][eachChannel ? levels[channel] : GrayLevel(pixel)];
        }
    std::array<std::pair<int, int>, 3> ranges;
    for (int channel = 0; channel < 3; ++channel) {
        const auto& count = counts[channel];
        // With 100 by 100 pixels and a part of 0.005, 50 pixels may be ignored at each end.
        const int64_t ignored = int64_t(double(image.Width()) * image.Height() * ignoredPart);
        auto& [low, high] = ranges[channel] = {0, 255};
        // Moves past levels until more than the ignored number of pixels has been counted. With 0
        // ignored pixels, this skips just the unused levels. The checks against 255 and 0 keep the
        // index inside the table.
        for (int64_t sum = 0; low < 255 && (sum += count[low]) <= ignored;) ++low;
        for (int64_t sum = 0; high > 0 && (sum += count[high]) <= ignored;) --high;
    }
    LookupTableEffect([&](int channel, int level) {
        const auto [low, high] = ranges[channel];
        // With a range from 50 to 200, level 125 becomes 75 * 255 / 150 = 127. If the range is a
        // single level, the channel stays unchanged, which also avoids a division by zero.
        return high > low ? (level - low) * 255 / (high - low) : level;
    }).Apply(image);
}

void ChangeSaturation(PixelImage& image, int percent)
{
    MapPixels(image, [=](Pixel pixel) {
        const int gray = GrayLevel(pixel);
        return EachChannel(pixel, [&](auto channel) {
            // Scales the distance to the grey value. With 25 percent, a channel of 140 at grey 100
            // becomes 100 + 40 * 125 / 100 = 150. With -100 percent, only the grey remains.
            return ClampByte(gray + (channel(pixel) - gray) * (100 + percent) / 100);
        });
    });
}

// With 100 percent, the strongest difference between a colour and its grey value uses the full range of a
// byte.
void SaturateFully(PixelImage& image, int percent)
{
    // Starts at 1 so that a picture without colour doesn't cause a division by zero below.
    double most = 1;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel pixel = image.Row(y)[x];
            const int gray = GrayLevel(pixel);
            most =
                std::max({most, 0.564 * std::abs(Blue(pixel) - gray), 0.713 * std::abs(Red(pixel) - gray)});
        }
    // If the strongest weighted difference is 64, the factor 128 / 64 - 1 = 1 gives 100 percent,
    // which doubles the differences. With a percent of 50, half of this increase is applied.
    ChangeSaturation(image, int((128 / most - 1) * percent));
}

// Blurs either only the edges, where neighbours differ by more than the threshold, or everything else.
void BlurSome(PixelImage& image, int threshold, bool atEdges)
{
    // The image itself gets blurred, so the original pixels are needed for the places that stay
    // sharp.
    const PixelImage sharp = image.Copy();
    PixelImage edges = image.Copy();
    // Each channel now holds the difference between the highest and lowest level in the 3 by 3
    // area, which is large where the picture changes quickly.
    ApplyWindow(edges, 3, Spread);
    GaussianBlurEffect{1}.Apply(image);
    FillPixels(image, [&](int x, int y) {
        // A difference equal to the threshold already counts as an edge.
        const bool isEdge = GrayLevel(edges.Row(y)[x]) >= threshold;
        return isEdge == atEdges ? image.Row(y)[x] : sharp.Row(y)[x];
    });
}

void Sharpen(PixelImage& image, int radius, double amount)
{
    const PixelImage sharp = image.Copy();
    GaussianBlurEffect{radius}.Apply(image);
    FillPixels(image, [&](int x, int y) {
        const Pixel pixel = sharp.Row(y)[x], blurred = image.Row(y)[x];
        return EachChannel(pixel, [&](auto channel) {
            // Moves each channel away from its blurred value. With an amount of 0.5, a level of
            // 120 over a blurred 100 becomes 130. Flat areas equal their blurred version and don't
            // change.
            return RoundToByte(channel(pixel) + (channel(pixel) - channel(blurred)) * amount);
        });
    });
}

void RemoveRedEyes(PixelImage& image, double strength)
{
    MapPixels(image, [=](Pixel pixel) {
        const int others = (Green(pixel) + Blue(pixel)) / 2;
        // Red must exceed twice the average of green and blue, so ordinary reddish colours are
        // left alone. With red 200, green 60 and blue 40 the average is 50, and a strength of 0.8
        // lowers red to 80.
        if (Red(pixel) <= 2 * others) return pixel;
        return Argb(Alpha(pixel), RoundToByte(Red(pixel) + (others - Red(pixel)) * strength), Green(pixel),
                    Blue(pixel));
    });
}

void Turn(Host& host, bool clockwise)
{
    // The last column and row must be read before the image is replaced, because turning swaps
    // width and height.
    const float oldRight = float(host.image.Width() - 1), oldBottom = float(host.image.Height() - 1);
    host.image = host.image.TurnedClockwise();
    // Flipping in both directions is half a turn, which makes a counterclockwise turn out of the
    // clockwise one.
    if (!clockwise) host.image.Flip(true, true);
    // The points follow the picture. In an image of 4 by 3 pixels, the upper left point 0, 0 moves
    // to 2, 0 when turning clockwise, and to 0, 3 otherwise.
    for (FloatPoint& point : host.points)
        point =
            clockwise ? FloatPoint{oldBottom - point.y, point.x} : FloatPoint{point.y, oldRight - point.x};
}

void Solarize(PixelImage& image, int level, bool linked)
{
    MapPixels(image, [=](Pixel pixel) {
        return EachChannel(pixel, [&](auto channel) {
            // If linked, the grey value decides for the whole pixel. Otherwise one channel can be
            // inverted while the others stay.
            const bool inverted = (linked ? GrayLevel(pixel) : channel(pixel)) > level;
            return inverted ? 255 - channel(pixel) : channel(pixel);
        });
    });
}

void ChangeColors(Host& host)
{
    // The mode selects one of three changes: colorizing, solarizing or, for any other value,
    // shifting the channels.
    const auto& color = host.color;
    if (color.mode == Host::ColorizeImage)
        return Colorize(host.image, color.hue, color.saturation, std::clamp(color.blend / 100.0, 0.0, 1.0));
    if (color.mode == Host::Solarize) return Solarize(host.image, color.level, color.linked);
    // The order must match the channel index of the table, where 0 is red, 1 is green and 2 is
    // blue.
    const std::array shifts{color.red, color.green, color.blue};
    LookupTableEffect([&](int channel, int level) { return level + shifts[channel]; }).Apply(host.image);
}

void ApplyThreshold(Host& host)
{
    MapPixels(host.image, [&threshold = host.threshold](Pixel pixel) {
        // A pixel exactly at the level still counts as dark.
        if (GrayLevel(pixel) > threshold.level) return opaqueWhite;
        return threshold.keepsDark ? pixel : opaqueBlack;
    });
}

// Converts to black and white depending on the surrounding area, for pages with uneven light.
void ApplyLocalThreshold(PixelImage& image)
{
    // Shrinking to about a 64th and enlarging again leaves a smooth picture of the surrounding
    // brightness. Adding 1 keeps the small size above zero for narrow images.
    PixelImage usual = Scaled(image, image.Width() / 64 + 1, image.Height() / 64 + 1);
    usual = Scaled(usual, image.Width(), image.Height());
    FillPixels(image, [&](int x, int y) {
        // The limit lies halfway between the surrounding grey and 128. Where the surroundings have
        // 200, a pixel must be lighter than 164 to become white; where they have 60, lighter than
        // 94.
        return GrayLevel(image.Row(y)[x]) > (GrayLevel(usual.Row(y)[x]) + 128) / 2 ? opaqueWhite
                                                                                   : opaqueBlack;
    });
}

void ResizeCanvas(Host& host)
{
    const auto& canvas = host.canvas;
    const PixelImage& old = host.image;
    // Growing from 100 to 141 pixels with centring gives 20 on the left and 21 on the right, as
    // the right side takes the remainder. Without centring, the whole difference goes to the right
    // and the bottom. Negative differences crop the image.
    const int wider = canvas.width - old.Width(), higher = canvas.height - old.Height(),
              left = canvas.centerX ? wider / 2 : 0, top = canvas.centerY ? higher / 2 : 0;
    // Explicit margins take precedence over the requested width and height.
    const PixelRect margins = canvas.margins.value_or(PixelRect{left, top, wider - left, higher - top});
    const Pixel color =
        canvas.usesTransparentColor ? host.transparentColor.value_or(canvas.background) : canvas.background;
    // Alpha is added if the new area isn't fully opaque, even if the old image had none.
    PixelImage resized(old.Width() + margins.left + margins.right,
                       old.Height() + margins.top + margins.bottom, old.HasAlpha() || Alpha(color) < 255);
    if (!resized.IsValid()) return;
    FillPixels(resized, [&](int x, int y) {
        // Converts to coordinates of the old image. Those outside it belong to the new margin.
        x -= margins.left;
        y -= margins.top;
        return old.Bounds().Contains(x, y) ? old.At(x, y) : color;
    });
    host.image = std::move(resized);
}

void Resize(Host& host)
{
    const auto& size = host.size;
    const PixelImage& old = host.image;
    // Averaging is used just when both sides shrink. If one of them stays or grows, that mode
    // falls back to linear interpolation.
    const bool shrinks = size.width < old.Width() && size.height < old.Height();
    Interpolation interpolation = size.mode == size.Fast                  ? Interpolation::Nearest
                                  : size.mode == size.Averaged && shrinks ? Interpolation::Average
                                                                          : Interpolation::Linear;
    if (size.mode >= size.FirstInterpolation) {
        // Modes from FirstInterpolation on correspond to the interpolations from Cubic on, in the
        // same order. Larger values are limited to Hermite.
        const int index = size.mode - size.FirstInterpolation + int(Interpolation::Cubic);
        interpolation = Interpolation(std::min(index, int(Interpolation::Hermite)));
    }
    PixelImage resized = Resampled(old, size.width, size.height, interpolation);
    if (resized.IsValid()) host.image = std::move(resized);
}

void Rotate(Host& host)
{
    PixelImage turned = Turned(host.image, host.rotation);
    if (turned.IsValid()) host.image = std::move(turned);
}

void ReduceDepth(Host& host)
{
    const auto& reduction = host.reduction;
    // With 1 bit the palette is black and white, even if an own palette is requested.
    const std::vector<Pixel> palette = reduction.ownPalette && reduction.bits > 1
                                           ? OwnPalette(host.image, reduction.bits, reduction.colors)
                                           : UsualPalette(reduction.bits);
    ReduceColors(host.image, palette, reduction.diffusion);
    // The transparent colour is replaced by its nearest palette entry, since the old one may no
    // longer occur in the image.
    if (host.transparentColor) host.transparentColor = NearestColor(palette, *host.transparentColor);
}

// Removes the rows and columns at the edges that have the colour of the upper left pixel.
void TrimEdges(PixelImage& image)
{
    const Pixel color = image.At(0, 0);
    // Starts empty and grows to the smallest rectangle that encloses the differing pixels, so
    // matching pixels inside it survive.
    PixelRect kept;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x)
            if (image.At(x, y) != color) kept = kept.Joined(PixelRect::At(x, y, 1, 1));
    // An image of a single colour would leave nothing, so it isn't trimmed.
    if (!kept.IsEmpty()) image = image.Part(kept).Copy();
}

// The base for most numbers in the table below, which are written as offsets from it.
constexpr int firstRow = 32795;

// The order of the entries doesn't matter, but a number must not occur twice, because RunOperation
// doesn't stop at the first match and would run both.
const struct
{
    int number;
    void (*run)(Host&);
} operations[]{
    {32774, [](Host& host) { host.image.Flip(true, false); }},
    {32775, [](Host& host) { host.image.Flip(false, true); }},
    {32777, [](Host& host) { InvertEffect().Apply(host.image); }},
    {32778, [](Host& host) { GrayScale(host.image); }},
    {32779, Rotate},
    {32794, Resize},
    {firstRow + 0, ReduceDepth},
    {firstRow + 1,
     [](Host& host) {
         // Nothing happens for other depths, or if the image already has alpha.
         if (host.raisedBits == 32 && !host.image.HasAlpha()) host.image = host.image.Copy(true);
     }},
    {firstRow + 3,
     [](Host& host) {
         GrayScale(host.image);
         // Without diffusion a fixed dot pattern is used, because mapping to the nearest of two
         // colours would lose the grey tones.
         if (host.dithering == Diffusion::None)
             OrderDots(host.image);
         else
             ReduceColors(host.image, UsualPalette(1), host.dithering);
     }},
    {firstRow + 4, ApplyThreshold},
    {firstRow + 13, ChangeColors},
    {firstRow + 14, [](Host& host) { AddLight(host.image, 10, 0); }},
    {firstRow + 15, [](Host& host) { AddLight(host.image, -10, 0); }},
    {firstRow + 16, [](Host& host) { AddLight(host.image, 0, 10); }},
    {firstRow + 105, [](Host& host) { AddLight(host.image, 0, -10); }},
    {firstRow + 17,
     [](Host& host) {
         // The weights add up to 0, so a flat area ends at the middle grey of 127 and just slopes
         // stand out.
         Filter(host.image, {0, 0, -1, 0, 0, 0, 1, 0, 0}, -1, 127);
     }},
    {firstRow + 18,
     [](Host& host) {
         Filter(host.image, {1, 1, 1, 1, 1, 1, 1, 1, 1}, 9, 0);
     }},
    {firstRow + 19,
     [](Host& host) {
         // The weights add up to 16, which is also the divisor, so the brightness of flat areas is
         // kept while the middle pixel counts for half.
         Filter(host.image, {1, 1, 1, 1, 8, 1, 1, 1, 1}, 16, 0);
     }},
    {firstRow + 20,
     [](Host& host) {
         // Here 15 - 8 = 7 matches the divisor, so flat areas stay the same and differences to the
         // neighbours are amplified.
         Filter(host.image, {-1, -1, -1, -1, 15, -1, -1, -1, -1}, 7, 0);
     }},
    {firstRow + 21,
     [](Host& host) {
         // Flat areas add up to 0 and end at 255, so edges appear on white.
         Filter(host.image, {-1, -1, -1, -1, 8, -1, -1, -1, -1}, -1, 255);
     }},
    {firstRow + 153,
     [](Host& host) {
         ApplyKernel(host.image, host.kernel.weights, host.kernel.divisor, host.kernel.offset);
     }},
    {firstRow + 22,
     [](Host& host) { ApplyWindow(host.image, 3, [](auto& levels) { return levels.front(); }); }},
    {firstRow + 23,
     [](Host& host) { ApplyWindow(host.image, 3, [](auto& levels) { return levels.back(); }); }},
    {firstRow + 69, [](Host& host) { ApplyWindow(host.image, 3, [](auto& levels) { return levels[4]; }); }},
    {firstRow + 119, [](Host& host) { ApplyWindow(host.image, 2, Spread); }},
    {firstRow + 60, [](Host& host) { Turn(host, false); }},
    {firstRow + 61, [](Host& host) { Turn(host, true); }},
    {firstRow + 68,
     [](Host& host) {
         LookupTableEffect([&](int channel, int level) {
             const double gamma = host.gamma[channel];
             // With a gamma of 2, level 64 becomes 128. A gamma of 0 or less leaves the channel
             // unchanged, which avoids a division by zero.
             return gamma > 0 ? RoundToByte(255 * std::pow(level / 255.0, 1 / gamma)) : level;
         }).Apply(host.image);
     }},
    {firstRow + 70, [](Host& host) { AddRandomNoise(host.image, 25, host.seed); }},
    {firstRow + 94, [](Host& host) { StretchLevels(host.image, false, 0); }},
    {firstRow + 116, [](Host& host) { StretchLevels(host.image, false, 0); }},
    {firstRow + 117, [](Host& host) { StretchLevels(host.image, true, 0); }},
    {firstRow + 225, [](Host& host) { StretchLevels(host.image, false, 0.005); }},
    {firstRow + 226, [](Host& host) { StretchLevels(host.image, false, 0.005); }},
    {firstRow + 227, [](Host& host) { StretchLevels(host.image, true, 0.005); }},
    {firstRow + 95, [](Host& host) { HistogramEqualize(host.image); }},
    {firstRow + 96, [](Host& host) { StretchLevels(host.image, false, 0.01); }},
    {firstRow + 99,
     [](Host& host) { SetTones(host.image, [](int level) { return 255 * std::log2(level + 1.0) / 8; }); }},
    {firstRow + 100,
     [](Host& host) { SetTones(host.image, [](int level) { return std::sqrt(255.0 * level); }); }},
    {firstRow + 101, [](Host& host) { GaussianBlurEffect{1}.Apply(host.image); }},
    {firstRow + 102, [](Host& host) { GaussianBlurEffect{2}.Apply(host.image); }},
    {firstRow + 103, [](Host& host) { SobelEdgeFilter{}.Apply(host.image); }},
    {firstRow + 106,
     [](Host& host) {
         constexpr int radius = 2;
         ScatterEffect{2 * radius + 1, host.seed}.Apply(host.image);
     }},
    {firstRow + 109, [](Host& host) { Bulge(host.image, 0, 50); }},
    {firstRow + 110, [](Host& host) { Bulge(host.image, 0, 200); }},
    {firstRow + 111, [](Host& host) { Swirl(host.image, 0, 100); }},
    {firstRow + 112, [](Host& host) { WrapPolar(host.image, 0, 100); }},
    {firstRow + 114,
     [](Host& host) {
         RippleEffect{16, 4, 0}.Apply(host.image);
     }},
    {firstRow + 120,
     [](Host& host) {
         const auto& skew = host.skew;
         Skew(host.image, skew.gainX, skew.gainY, skew.pivotX, skew.pivotY, skew.interpolate);
     }},
    {firstRow + 137, [](Host& host) { Sharpen(host.image, 5, 0.5); }},
    {firstRow + 138, [](Host& host) { BlurSome(host.image, 100, true); }},
    {firstRow + 139, [](Host& host) { RemoveRedEyes(host.image, 0.8); }},
    {firstRow + 140, [](Host& host) { BlurSome(host.image, 128, false); }},
    {firstRow + 141, [](Host& host) { BlurSome(host.image, 25, false); }},
    {firstRow + 198, ResizeCanvas},
    {firstRow + 204, [](Host& host) { ChangeSaturation(host.image, 25); }},
    {firstRow + 205, [](Host& host) { ChangeSaturation(host.image, 25); }},
    {firstRow + 206, [](Host& host) { ChangeSaturation(host.image, -20); }},
    {firstRow + 214, [](Host& host) { SaturateFully(host.image, 100); }},
    {firstRow + 215, [](Host& host) { SaturateFully(host.image, 50); }},
    {firstRow + 231, [](Host& host) { ApplyLocalThreshold(host.image); }},
    {firstRow + 240, [](Host& host) { TrimEdges(host.image); }},
};

} // namespace

// Works on the host's own image and settings, so these must be set before the call. An unknown
// number or an invalid image has no effect and isn't reported. The helpers rely on the check for
// validity: TrimEdges, for example, reads the upper left pixel at once.
void ImageOperationHost::RunOperation(int operation)
{
    for (const auto& [number, run] : operations)
        if (number == operation && image.IsValid()) run(*this);
}
