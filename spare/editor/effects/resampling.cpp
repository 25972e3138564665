#include "spare/editor/effects/resampling.h"

#include <cmath>
#include <numbers>
#include <optional>

#include "editor/effects/pixels/convolution.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/sampling.h"

namespace {

// The weights of neighbouring pixels, depending on their distance. Pixels beyond the reach have none.
struct Kernel
{
    double reach;
    double (*weight)(double distance);
};

// The cubic filters differ in their slope at the zero crossing. A steeper one makes the picture sharper.
template<int HundredthsOfSlope>
double CubicWeight(double x)
{
    constexpr double a = -HundredthsOfSlope / 100.0;
    if (x < 1) return ((a + 2) * x - (a + 3)) * x * x + 1;
    return x < 2 ? a * (((x - 5) * x + 8) * x - 4) : 0;
}

double SplineWeight(double x)
{
    if (x < 1) return (4 + (3 * x - 6) * x * x) / 6;
    return x < 2 ? std::pow(2 - x, 3) / 6 : 0;
}

double LanczosWeight(double x)
{
    if (x < 1e-6) return 1;
    const double angle = x * std::numbers::pi;
    return x < 3 ? 3 * std::sin(angle) * std::sin(angle / 3) / (angle * angle) : 0;
}

const Kernel& KernelOf(Interpolation interpolation)
{
    static constexpr Kernel box{1, [](double x) { return x <= 0.5 ? 1.0 : 0.0; }};
    static constexpr Kernel kernels[]{
        box,
        {1, [](double x) { return std::max(0.0, 1 - x); }},
        {2, CubicWeight<75>},
        {2, CubicWeight<50>},
        {2, SplineWeight},
        {3, LanczosWeight},
        {1, [](double x) { return x < 1 ? (2 * x - 3) * x * x + 1 : 0; }},
        box,
    };
    return kernels[size_t(interpolation)];
}

Taps TapsOf(const Kernel& kernel, int sourceSize, int size)
{
    const double step = double(sourceSize) / size, widening = std::max(1.0, step);
    return {sourceSize, size, 0.5 * step - 0.5, step, kernel.reach * widening, [&](double distance) {
                return kernel.weight(std::abs(distance) / widening);
            }};
}

// Returns the row or column from which a pixel outside the picture is copied.
int Within(int place, int size, Rotation::BeyondEdge beyondEdge)
{
    if (beyondEdge == Rotation::Repeated) return std::clamp(place, 0, size - 1);
    const int period = beyondEdge == Rotation::Mirrored ? 2 * size : size;
    const int rest = (place % period + period) % period;
    return rest < size ? rest : period - 1 - rest;
}

// Returns the colour outside the picture, or nothing if it consists of several colours.
std::optional<Pixel> ColorBeyond(const PixelImage& picture, const Rotation& rotation)
{
    switch (rotation.beyondEdge) {
    case Rotation::CornerColor:
        return picture.At(0, 0);
    case Rotation::ClearBlack:
        return 0;
    case Rotation::Background:
        return rotation.background;
    case Rotation::Clear:
        return clearWhite;
    default:
        return {};
    }
}

} // namespace

PixelImage Resampled(const PixelImage& picture, int width, int height, Interpolation interpolation)
{
    PixelImage result(width, height, picture.HasAlpha());
    if (!result.IsValid() || !picture.IsValid()) return {};
    if (interpolation == Interpolation::Nearest) {
        const auto place = [](int at, int size, int sourceSize) {
            return int(int64_t(at) * sourceSize / size);
        };
        FillPixels(result, [&](int x, int y) {
            return picture.At(place(x, width, picture.Width()), place(y, height, picture.Height()));
        });
        return result;
    }
    const Kernel& kernel = KernelOf(interpolation);
    Convolve(picture, TapsOf(kernel, picture.Width(), width), TapsOf(kernel, picture.Height(), height),
             [&](int y, const Pixel* row) { std::copy_n(row, width, result.Row(y)); });
    return result;
}

PixelImage Turned(const PixelImage& picture, const Rotation& rotation)
{
    if (!picture.IsValid()) return {};
    const double radians = rotation.degrees * std::numbers::pi / 180, sine = std::sin(radians),
                 cosine = std::cos(radians);
    int width = picture.Width(), height = picture.Height();
    if (!rotation.keepSize) {
        const auto side = [](double length) { return Truncated(std::ceil(length - 1e-6)); };
        width = side(picture.Width() * std::abs(cosine) + picture.Height() * std::abs(sine));
        height = side(picture.Width() * std::abs(sine) + picture.Height() * std::abs(cosine));
    }
    const std::optional<Pixel> beyond = ColorBeyond(picture, rotation);
    PixelImage turned(width, height, picture.HasAlpha() || Alpha(beyond.value_or(opaqueBlack)) < 255);
    const auto colorAt = [&](int x, int y) {
        if (picture.Bounds().Contains(x, y)) return picture.At(x, y);
        return beyond ? *beyond
                      : picture.At(Within(x, picture.Width(), rotation.beyondEdge),
                                   Within(y, picture.Height(), rotation.beyondEdge));
    };
    const Kernel& kernel = KernelOf(rotation.interpolation);
    if (turned.IsValid())
        FillPixels(turned, [&](int x, int y) {
            const double fromLeft = x + 0.5 - width / 2.0, fromTop = y + 0.5 - height / 2.0;
            const double sourceX = fromLeft * cosine + fromTop * sine + picture.Width() / 2.0 - 0.5,
                         sourceY = fromTop * cosine - fromLeft * sine + picture.Height() / 2.0 - 0.5;
            if (rotation.interpolation == Interpolation::Nearest)
                return colorAt(int(std::lround(sourceX)), int(std::lround(sourceY)));
            const int reach = int(kernel.reach), left = int(std::floor(sourceX)),
                      top = int(std::floor(sourceY));
            Channels sum{};
            double weights = 0;
            for (int row = top - reach + 1; row <= top + reach; ++row)
                for (int column = left - reach + 1; column <= left + reach; ++column) {
                    const double weight =
                        kernel.weight(std::abs(row - sourceY)) * kernel.weight(std::abs(column - sourceX));
                    sum += Weighted(colorAt(column, row)) * float(weight);
                    weights += weight;
                }
            return Unweighted(sum * float(1 / weights));
        });
    return turned;
}
