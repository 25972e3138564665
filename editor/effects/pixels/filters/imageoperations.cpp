/*
 * Changes the colours of an image or bends its shape. GrayScale, HistogramEqualize and Colorize
 * derive a new pixel from the old one, the latter two with tables built beforehand. The bending
 * functions calculate for each pixel of the result which point of a copy to read. Bulge, Swirl and
 * WrapPolar share RemapCircle for this, and Curve replaces slow functions by a table in the inner
 * loops.
 */
#include "editor/effects/pixels/filters/imageoperations.h"

#include <numeric>
#include <vector>

#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/filters/sinetable.h"
#include "editor/effects/pixels/sampling.h"

namespace {

using std::numbers::pi;

int Luminance(Pixel pixel)
{
    // The weights add up to 1024, so white stays at 255 after the shift.
    return (Green(pixel) * 601 + Red(pixel) * 306 + Blue(pixel) * 117) >> 10;
}

// The function returns the source of a point within the radius. Points are relative to the centre, and the
// distance is a fraction of the radius.
template<class Function>
void RemapCircle(PixelImage& image, int radius, const Function& sourceOf)
{
    const FloatPoint center{(image.Width() - 1) / 2.f, (image.Height() - 1) / 2.f};
    // Without a radius, half the diagonal plus 1 takes its place, so that even the corners are
    // inside the circle.
    const float perRadius = 1 / (radius > 0 ? float(radius) : std::hypot(center.x, center.y) + 1);
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const FloatPoint point = FloatPoint{float(x), float(y)} - center;
        const float part = std::sqrt(point.x * point.x + point.y * point.y) * perRadius;
        if (part >= 1) return copy.Row(y)[x];
        const FloatPoint source = center + sourceOf(point, part);
        return SampleBilinear(copy, std::clamp(source.x, 0.f, 2 * center.x),
                              std::clamp(source.y, 0.f, 2 * center.y));
    });
}

// Stores the values of a slow function for arguments from 0 to 1.
class Curve
{
public:
    template<class Function>
    explicit Curve(const Function& function)
    {
        // One value beyond 1 is stored, because the argument 1 also reads the next entry when it
        // interpolates.
        for (int i = 0; i <= steps + 1; ++i) values.push_back(float(function(double(i) / steps)));
    }
    float operator()(float part) const
    {
        const int whole = int(part * steps);
        return values[whole] + (values[whole + 1] - values[whole]) * (part * steps - whole);
    }

private:
    static constexpr int steps = 2048;
    std::vector<float> values;
};

} // namespace

void GrayScale(PixelImage& image)
{
    MapPixels(image, [](Pixel pixel) { return Gray(pixel, Luminance(pixel)); });
}

void HistogramEqualize(PixelImage& image)
{
    std::array<int64_t, 256> darker{};
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) ++darker[Luminance(image.Row(y)[x])];
    std::partial_sum(darker.begin(), darker.end(), darker.begin());
    // After the summing, the first count above 0 is the number of pixels at the darkest level that
    // occurs.
    const int64_t darkest = image.IsValid() ? *std::ranges::upper_bound(darker, 0) : 0;
    if (darkest == darker.back()) return; // all pixels have the same brightness
    int lift[256];
    // With 100 pixels, 20 of them at the darkest level and 60 up to level 100, that level becomes
    // 40 * 255 / 80 = 127, a lift of 27.
    for (int level = 0; level < 256; ++level)
        lift[level] = int((darker[level] - darkest) * 255 / (darker.back() - darkest)) - level;
    MapPixels(image, [&](Pixel pixel) {
        return EachChannel(pixel,
                           [&](auto channel) { return ClampByte(channel(pixel) + lift[Luminance(pixel)]); });
    });
}

void Colorize(PixelImage& image, int hue, int saturation, double blend)
{
    Pixel tints[511]; // indexed by the sum of the lowest and the highest channel
    for (int sum = 0; sum <= 510; ++sum)
        tints[sum] = HslToRgb({ClampByte(hue) / 255.0, sum / 510.0, ClampByte(saturation) / 255.0});
    const int share = RoundToByte(blend * 255);
    MapPixels(image, [&](Pixel pixel) {
        const auto [least, most] = std::minmax({Red(pixel), Green(pixel), Blue(pixel)});
        return WithAlpha(Mix(pixel, tints[least + most], share), Alpha(pixel));
    });
}

void Filter(PixelImage& image, const std::array<int, 9>& kernel, int divisor, int offset)
{
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const int columns[]{std::max(x - 1, 0), x, std::min(x + 1, copy.Width() - 1)};
        Channels sum{};
        for (int down = 0; down < 3; ++down) {
            const Pixel* row = copy.Row(std::clamp(y + down - 1, 0, copy.Height() - 1));
            for (int across = 0; across < 3; ++across)
                sum += ChannelsOf(row[columns[across]]) * float(kernel[down * 3 + across]);
        }
        // The offset is added after the division, a divisor of 0 counts as 1, and alpha isn't
        // filtered.
        return WithAlpha(PixelOf(sum / float(divisor ? divisor : 1) + float(offset)), Alpha(copy.Row(y)[x]));
    });
}

void Skew(PixelImage& image, double gainX, double gainY, int pivotX, int pivotY, bool interpolate)
{
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        // With gainX 0.5 and pivotY 100, row 120 reads 10 pixels further right, so its content
        // moves left. The pivot row isn't shifted sideways.
        const double fromX = x + gainX * (y - pivotY), fromY = y + gainY * (x - pivotX);
        const Pixel pixel = interpolate ? SampleBilinear(copy, fromX, fromY)
                                        : SampleBilinear(copy, Truncated(fromX), Truncated(fromY));
        return Mix(0, pixel, Alpha(pixel)) | opaqueBlack;
    });
}

void Bulge(PixelImage& image, int radius, double strength)
{
    // Strength 100 gives the power 1 and changes nothing. 300 gives 2, so a pixel at half the
    // radius reads from a quarter and the middle grows; below 100 it shrinks.
    const double power = std::clamp(strength, 1.0, 1000.0) / 200 + 0.5;
    // A power below 1 leaves a negative exponent, which would give infinity at 0.
    const Curve scale([power](double part) { return std::pow(std::max(part, 1e-4), power - 1); });
    RemapCircle(image, radius, [&](FloatPoint point, float part) { return point * scale(part); });
}

void Swirl(PixelImage& image, int radius, double strength)
{
    const SineTable& table = SineTable::Get();
    RemapCircle(image, radius, [&](FloatPoint point, float part) {
        // The turn fades to 0 at the rim, so the circle joins its surroundings. Strength 90 turns
        // by 22.5 degrees at half the radius.
        const double angle = strength * (pi / 180) * (1 - part) * (1 - part);
        const float sine = float(table.Sin(angle)), cosine = float(table.Cos(angle));
        return FloatPoint{point.x * cosine + point.y * sine, point.y * cosine - point.x * sine};
    });
}

void WrapPolar(PixelImage& image, int radius, double strength)
{
    const Curve angleOf([](double slope) { return std::atan(slope) / pi; });
    const float halfWidth = image.Width() / 2.f, height = float(image.Height()),
                reach = float(strength / 100);
    RemapCircle(image, radius, [&](FloatPoint point, float part) {
        // Half turns, measured from the downward direction, which the middle column shows.
        const float across = std::abs(point.x), down = std::abs(point.y);
        // Divides the smaller side by the larger, because the curve covers slopes from 0 to 1.
        // Straight right gives 0.5, the lower diagonals 0.25.
        float angle = across > down ? 0.5f - angleOf(down / across) : down > 0 ? angleOf(across / down) : 0;
        if (point.y < 0) angle = 1 - angle;
        // The centre reads the top row, and at strength 100 the rim reads the bottom row. Straight
        // up leads to the left or right edge.
        return FloatPoint{std::copysign(angle, point.x) * halfWidth, (part * reach - 0.5f) * height};
    });
}

void FisheyeRemap(PixelImage& image, double strength)
{
    const int centerX = image.Width() / 2, centerY = image.Height() / 2, radius = std::min(centerX, centerY);
    if (strength <= 0 || radius == 0) return;
    const double growth = std::log(strength * radius + 1);
    // Reaches the radius at part 1, so the circle joins the untouched rest. With strength 1 and
    // radius 99, half way out reads 9 pixels from the centre.
    const Curve reach([&](double part) { return (std::exp(part * growth) - 1) / strength; });
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const double dx = x - centerX, dy = y - centerY, distance = std::sqrt(dx * dx + dy * dy);
        if (distance > radius || distance == 0) return copy.Row(y)[x];
        const double scale = reach(float(distance / radius)) / distance;
        return Nearest(copy, centerX + int(dx * scale), centerY + int(dy * scale));
    });
}

void SphereRemap(PixelImage& image, bool interpolate)
{
    const int centerX = image.Width() / 2, centerY = image.Height() / 2,
              radius = std::max({centerX, centerY, 1});
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        // The source distance is the square of the distance divided by the radius: with radius
        // 100, a pixel at 50 reads from 25.
        const double dx = x - centerX, dy = y - centerY, scale = std::sqrt(dx * dx + dy * dy) / radius;
        const double fromX = centerX + dx * scale, fromY = centerY + dy * scale;
        // Points outside take the colour of the top left pixel.
        if (fromX <= 0 || fromX >= copy.Width() || fromY <= 0 || fromY >= copy.Height())
            return copy.Row(0)[0];
        if (!interpolate) return copy.Row(int(fromY))[int(fromX)];
        return SampleBilinear(copy, std::min(fromX, copy.Width() - 1.0),
                              std::min(fromY, copy.Height() - 1.0));
    });
}
