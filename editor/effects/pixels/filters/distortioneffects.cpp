/*
 * Moves pixels by calculating, for each pixel of the result, the place in a copy of the image to
 * read it from, because the image itself is being overwritten. The wave effects work out what
 * depends on a row or column alone before the pixel loop. The two random effects share
 * MoveRandomly, which seeds the numbers by row, so a seed gives the same result in whatever order
 * the rows are handled.
 */
#include "editor/effects/pixels/filters/distortioneffects.h"

#include <vector>

#include "editor/effects/pixels/randomnumbers.h"
#include "editor/effects/pixels/filters/pixelloops.h"
#include "editor/effects/pixels/filters/sinetable.h"
#include "editor/effects/pixels/sampling.h"

namespace {

using std::numbers::pi;

bool CanBeDisplaced(const PixelImage& image)
{
    return image.Width() >= 2 && image.Height() >= 2;
}

// The function writes a row from a copy of the image and gets its own random numbers.
template<class Function>
void MoveRandomly(PixelImage& image, int64_t seed, const Function& moveRow)
{
    const PixelImage copy = image.Copy();
    ForEachRow(copy.Bounds(), [&](int y) {
        RandomNumbers random(seed, y);
        moveRow(copy, random, y);
    });
}

} // namespace

void RippleEffect::Apply(PixelImage& image) const
{
    if (!CanBeDisplaced(image)) return;
    const double width = image.Width(), height = image.Height();
    // Rings follow the shape of the image: at 400 by 200, vertical distances count double and
    // vertical shifts are halved.
    const double stretchX = std::max(1.0, height / width), stretchY = std::max(1.0, width / height);
    const double perPixel = pi / std::max(wavelength, 1), reach = std::max(amplitude, 1);
    const double reachX = reach / stretchX, reachY = reach / stretchY, start = std::fmod(phase, 2 * pi);
    const SineTable& table = SineTable::Get();
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const double dx = (x - width / 2) * stretchX, dy = (y - height / 2) * stretchY;
        const double swing = table.Sin(std::sqrt(dx * dx + dy * dy) * perPixel + start);
        return SampleBilinear(copy, std::clamp(x + swing * reachX, 0.0, width - 1),
                              std::clamp(y + swing * reachY, 0.0, height - 1));
    });
}

void ColumnWaveEffect::Apply(PixelImage& image) const
{
    PixelImage copy = image.Copy(true);
    if (!CanBeDisplaced(copy)) return;
    // A height of 400 and depth 50 lift by 150 pixels. Columns that are raised less show the
    // cleared strip of the copy at their top.
    const double lift = image.Height() * std::clamp(depth, 0, 100) * 0.75 / 100;
    copy.Part({0, 0, copy.Width(), int(lift)}).Clear(0);
    std::vector<double> raised(image.Width());
    // Swings between the full lift and 0, starting at the left with the full lift. 20 waves make
    // one whole swing over the width.
    for (int x = 0; x < image.Width(); ++x)
        raised[x] = lift - (1 - std::cos(x * (std::max(waves, 0) * pi / 10 / image.Width()))) * lift / 2;
    FillPixels(image, [&](int x, int y) {
        const Pixel pixel = SampleBilinear(copy, x, y + raised[x]);
        return image.HasAlpha() ? pixel : Mix(0, pixel, Alpha(pixel)) | opaqueBlack;
    });
}

void WaveEffect::Apply(PixelImage& image) const
{
    if (!CanBeDisplaced(image)) return;
    const int length = std::max(wavelength, 1), reach = std::max(amplitude, 1);
    const double width = image.Width();
    std::vector<double> shifts(image.Height());
    for (int y = 0; y < image.Height(); ++y) {
        // With wavelength 40 and amplitude 10, the triangle gives row 0 a shift of 10, row 10 none
        // and row 20 a shift of -10.
        const double offset = sine ? reach * std::sin(2 * y * pi / length)
                                   : std::floor((std::abs(double(y % length) / length * 4 - 2) - 1) * reach);
        // Rounds first, because a very small negative shift would otherwise wrap the first pixel around.
        shifts[y] = std::fmod(std::fmod(std::round(offset * 1024) / 1024, width) + width, width);
    }
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        const double from = x + shifts[y];
        return SampleBilinear(copy, std::min(from < width ? from : from - width, width - 1), y);
    });
}

void TangentWaveEffect::Apply(PixelImage& image) const
{
    const double angle = std::clamp(degrees, -45, 45) * pi / 180, sine = std::sin(angle),
                 cosine = std::cos(angle);
    const int strength = amplitude == 0 ? 1 : std::clamp(amplitude, -20, 20);
    // The tangent repeats after pi, so a tile is wavelength pixels wide. The strength is squared
    // but keeps its sign: -20 gives a factor of -40.
    const double perPixel = pi / std::clamp(wavelength, 2, 200),
                 factor = strength * std::abs(strength) / 10.0;
    const double centerX = image.Width() / 2.0, centerY = image.Height() / 2.0;

    // Calculates the tangent of a sum from sines and cosines, which are needed only once per column and row.
    struct Turn
    {
        double sine, cosine;
    };
    struct Line
    {
        double place;
        Turn along, across;
    };
    const auto linesOf = [&](int count, double center, bool rows) {
        const auto turn = [&](double way) {
            return Turn{std::sin(way * perPixel), std::cos(way * perPixel)};
        };
        std::vector<std::array<Line, 3>> lines(count);
        for (int i = 0; i < count; ++i)
            for (int sample = 0; sample < 3; ++sample) {
                // The three samples of a pixel lie on a slanted line that turns with the angle. At
                // 0 degrees they step a third to the right and a third up.
                const double place = i + sample / 3.0 * (rows ? sine - cosine : sine + cosine),
                             away = place - center;
                lines[i][sample] = {place, turn(away * (rows ? sine : cosine)),
                                    turn(away * (rows ? cosine : -sine))};
            }
        return lines;
    };
    const auto columns = linesOf(image.Width(), centerX, false),
               rows = linesOf(image.Height(), centerY, true);
    const auto bend = [factor](Turn a, Turn b) {
        return factor * (a.sine * b.cosine + a.cosine * b.sine) / (a.cosine * b.cosine - a.sine * b.sine);
    };
    RemapPixels(image, [&](const PixelImage& copy, int x, int y) {
        Channels sum{};
        for (int sample = 0; sample < 3; ++sample) {
            const Line &column = columns[x][sample], &row = rows[y][sample];
            const double along = bend(column.along, row.along), across = bend(column.across, row.across);
            // The shifts were found along the turned axes, so they are rotated back to those of
            // the image.
            sum += ChannelsOf(Nearest(copy, Truncated(column.place + along * cosine - across * sine),
                                      Truncated(row.place + along * sine + across * cosine)));
        }
        return PixelOf(sum / 3.f);
    });
}

void ScatterEffect::Apply(PixelImage& image) const
{
    const int reach = std::clamp(amount, 3, 1 << 16);
    MoveRandomly(image, seed, [&](const PixelImage& copy, RandomNumbers& random, int y) {
        for (int x = 0; x < copy.Width(); ++x) {
            // The horizontal draw has a statement of its own, because the order of two draws among
            // the arguments of one call isn't fixed, and a seed must give the same result.
            const int fromX = x + random.Below(reach) - reach / 2;
            image.Row(y)[x] = Nearest(copy, fromX, y + random.Below(reach) - reach / 2);
        }
    });
}

void RowJitterEffect::Apply(PixelImage& image) const
{
    MoveRandomly(image, seed, [&](const PixelImage& copy, RandomNumbers& random, int y) {
        // Drawn before the loop, so the whole row moves by one shift.
        const int distance = random.Below(std::clamp(amount, 2, 1 << 16));
        const int shift = random.Below(2) ? distance : -distance;
        for (int x = 0; x < copy.Width(); ++x) image.Row(y)[x] = Nearest(copy, x + shift, y);
    });
}
