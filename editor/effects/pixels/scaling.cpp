/*
 * Draws pictures at another size, opacity or angle. For each side, ScalingTaps describes the
 * filter weights, and Convolve hands over finished rows, which LayRow blends into a target or
 * Scaled copies into a new image. DrawTransformed first brings the picture to about the size of
 * its place, then walks over the target's pixels and looks up where in the picture each one comes
 * from; a pure move goes through DrawScaled instead. SizeFor and WithFewerPixels limit the number
 * of pixels.
 */
#include "editor/effects/pixels/scaling.h"

#include <cmath>

#include "editor/effects/pixels/convolution.h"
#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/sampling.h"

namespace {

// The weight is 1 at distance 0, 0 at distance 1 and 0 again from 2 on. Between 1 and 2 it is
// negative, for example -0.0625 at 1.5, which is what keeps edges sharp.
double CatmullRom(double distance)
{
    const double x = std::abs(distance);
    if (x < 1) return 0.5 * ((3 * x - 5) * x * x + 2);
    return x < 2 ? 0.5 * (((5 - x) * x - 8) * x + 4) : 0;
}

// Returns the weights of the `shown` pixels after the `hidden` ones, for a side scaled to `size`.
Taps ScalingTaps(int sourceSize, int size, int hidden, int shown)
{
    // `step` counts source pixels for each result pixel. If 200 pixels become 100 and 10 are
    // hidden, the first centre lies at (10 + 0.5) * 2 - 0.5 = 20.5, between source pixels 20 and
    // 21. When shrinking, the filter widens with the step, here to 4 pixels on each side, so that
    // no source pixel is left out. When enlarging, it stays at 2.
    const double step = double(sourceSize) / size, widening = std::max(1.0, step);
    return {
        sourceSize, shown,        (hidden + 0.5) * step - 0.5,
        step,       2 * widening, [widening](double distance) { return CatmullRom(distance / widening); }};
}

void LayRow(PixelImage& target, int y, const Pixel* row, bool hasAlpha, int opacity)
{
    Pixel* below = target.Row(y);
    const int width = target.Width();
    // Without alpha in the source, its alpha bits mean nothing, so a target with alpha gets them
    // set to opaque.
    if (!hasAlpha && opacity == 255) {
        if (target.HasAlpha())
            std::transform(row, row + width, below, [](Pixel pixel) { return pixel | opaqueBlack; });
        else
            std::copy_n(row, width, below);
        return;
    }
    for (int x = 0; x < width; ++x) {
        // Alpha 128 at opacity 128 gives 128 * 128 / 255 = 64. The result is 255 only if both are
        // 255, so the plain copy below loses nothing.
        const int alpha = hasAlpha ? Alpha(row[x]) * opacity / 255 : opacity;
        if (alpha == 255)
            below[x] = row[x];
        else if (alpha > 0)
            target.Cover(below[x], WithAlpha(row[x], alpha));
    }
}

PixelRect BoundsAfter(const Transform& transform, const FloatRect& rect)
{
    const FloatPoint corners[]{transform({rect.x, rect.y}), transform({rect.x + rect.width, rect.y}),
                               transform({rect.x, rect.y + rect.height}),
                               transform({rect.x + rect.width, rect.y + rect.height})};
    // After a turn, any of the four corners can be the outermost one.
    const auto [left, right] = std::ranges::minmax(corners, {}, &FloatPoint::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &FloatPoint::y);
    // The negative value adds two pixels on each side, for lost fractions and the soft edge.
    return PixelRect{Truncated(left.x), Truncated(top.y), Truncated(right.x), Truncated(bottom.y)}.Shrunk(-2);
}

} // namespace

void DrawScaled(PixelImage& target, const PixelRect& place, const PixelImage& picture, int opacity)
{
    const PixelRect shown = place.Common(target.Bounds());
    if (shown.IsEmpty() || !picture.IsValid() || opacity <= 0) return;
    opacity = std::min(opacity, 255);
    PixelImage part = target.Part(shown);
    // If the place begins at -30 and the target at 0, 30 columns are hidden. The weights still use
    // the full size of the place, so cutting it off doesn't shift or rescale the rest.
    const int hiddenX = shown.left - place.left, hiddenY = shown.top - place.top;
    const auto lay = [&](int y, const Pixel* row) { LayRow(part, y, row, picture.HasAlpha(), opacity); };
    if (place.Width() == picture.Width() && place.Height() == picture.Height())
        return ForEachRow(part.Bounds(), [&](int y) { lay(y, picture.Row(hiddenY + y) + hiddenX); });
    Convolve(picture, ScalingTaps(picture.Width(), place.Width(), hiddenX, shown.Width()),
             ScalingTaps(picture.Height(), place.Height(), hiddenY, shown.Height()), lay);
}

PixelImage Scaled(const PixelImage& picture, int width, int height)
{
    if (!picture.IsValid()) return {};
    if (width == picture.Width() && height == picture.Height()) return picture.Copy();
    PixelImage scaled(width, height, picture.HasAlpha());
    // An empty result tells the caller that there was no room for the image.
    if (!scaled.IsValid()) return {};
    Convolve(picture, ScalingTaps(picture.Width(), width, 0, width),
             ScalingTaps(picture.Height(), height, 0, height),
             [&](int y, const Pixel* row) { std::copy_n(row, width, scaled.Row(y)); });
    return scaled;
}

SharedImage WithFewerPixels(SharedImage picture, int64_t mostPixels)
{
    const int64_t pixels = picture ? int64_t(picture->Width()) * picture->Height() : 0;
    if (pixels <= mostPixels) return picture;
    // The root spreads the reduction over both sides: 4000 x 3000 with at most 3,000,000 pixels
    // gives 0.5, so 2000 x 1500. A null picture counts as 0 pixels and is returned above.
    const double scale = std::sqrt(double(mostPixels) / double(pixels));
    const auto side = [=](int whole) { return std::max(int(whole * scale), 1); };
    return std::make_shared<const PixelImage>(
        Scaled(*picture, side(picture->Width()), side(picture->Height())));
}

PixelRect SizeFor(const PixelRect& place)
{
    if (place.IsEmpty()) return {};
    constexpr double mostPixels = 1 << 24, longestSide = 1 << 14;
    const double width = place.Width(), height = place.Height();
    // The strictest limit wins, and 1.0 prevents enlarging. A place of 8192 x 8192 gives 0.5 by
    // its area, so 4096 x 4096; one of 32768 x 100 gives 0.5 by its longer side, so 16384 x 50.
    const double scale =
        std::min({1.0, std::sqrt(mostPixels / (width * height)), longestSide / std::max(width, height)});
    return {0, 0, std::max(int(width * scale), 1), std::max(int(height * scale), 1)};
}

void DrawTransformed(PixelImage& target, const PixelRect& place, const Transform& transform,
                     const PixelImage& picture, int opacity)
{
    // Whole pixels stay sharp when a picture is only moved.
    if (transform.alongX == Transform().alongX && transform.alongY == Transform().alongY) {
        const FloatPoint by = transform.origin;
        return DrawScaled(target, place.Moved(Truncated(std::round(by.x)), Truncated(std::round(by.y))),
                          picture, opacity);
    }
    // The sharp filter does the scaling. The sampling then uses about one pixel for each pixel.
    const PixelRect size = SizeFor(place);
    const PixelImage fitted = Scaled(picture, size.Width(), size.Height());
    const FloatRect whole = FloatRect::Of(fitted.Bounds());
    const Transform forth = Transform::Stretch(whole, FloatRect::Of(place)).Then(transform);
    // The factor by which the whole mapping changes areas; it is negative for a mirrored picture.
    const double area = double(forth.alongX.x) * forth.alongY.y - double(forth.alongX.y) * forth.alongY.x;
    // Written with `!` so that NaN also ends here. Near 0 the picture is squeezed to a line and
    // the division below would fail.
    if (!fitted.IsValid() || !(std::abs(area) > 1e-6)) return;
    const PixelRect shown = BoundsAfter(forth, whole).Common(target.Bounds());
    const FloatPoint alongX = forth.alongX * float(1 / area), alongY = forth.alongY * float(1 / area);
    opacity = ClampByte(opacity);
    ForEachRow(shown, [&](int y) {
        Pixel* row = target.Row(y);
        for (int x = shown.left; x < shown.right; ++x) {
            // Solves the mapping backwards for the centre of the target pixel. For a quarter turn
            // with alongX (0, 1) and alongY (-1, 0), the offset (-3, 5) leads to (5, 3) in the
            // picture. The 0.5 taken off turns positions into pixel numbers.
            const double dx = x + 0.5 - forth.origin.x, dy = y + 0.5 - forth.origin.y;
            const Pixel color = SampleBilinear(fitted, dx * alongY.y - dy * alongY.x - 0.5,
                                               dy * alongX.x - dx * alongX.y - 0.5);
            if (Alpha(color) > 0) target.Cover(row[x], WithAlpha(color, Alpha(color) * opacity / 255));
        }
    });
}

PixelImage Rotated(const PixelImage& picture, double degrees)
{
    // The image has the size of the picture, so corners that turn beyond it are cut off.
    PixelImage turned = PixelImage::Filled(picture.Width(), picture.Height(), 0);
    DrawTransformed(turned, turned.Bounds(),
                    Transform::Turn(degrees, FloatRect::Of(turned.Bounds()).Center()), picture);
    return turned;
}
