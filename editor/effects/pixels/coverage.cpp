/*
 * Turns figures, which are lists of points, into smooth coverage: one byte per pixel, from 0 for
 * outside to 255 for fully covered. Filled adds up signed areas beside the edges, while Outlined
 * measures the distance of pixels to each line. Both first limit the bounds to the part of the
 * clip that the figures can touch. Coverages can then be intersected or subtracted before Paint
 * applies a colour. Helpers build common figures, and LinearGradient prepares its steps per pixel.
 */
#include "editor/effects/pixels/coverage.h"

#include <cmath>
#include <numbers>

namespace {

// Filled works in bands of this height, so its buffer of floats stays small even for tall shapes.
constexpr int rowsAtOnce = 16;

bool IsUsable(FloatPoint point)
{
    // The comparisons are also false for NaN, so such points are rejected as well.
    return std::abs(point.x) < 1e7f && std::abs(point.y) < 1e7f;
}

int Floor(double value)
{
    constexpr double limit = 1 << 25;
    return int(std::min(limit, std::max(-limit, value)) + limit) - int(limit);
}

// Adds the part of an edge that lies in one row. Each cell gets the difference to the previous cell's
// coverage on the right of the edge. The sum along the row is the coverage of each pixel.
void AddPiece(float* cells, int width, double from, double to, double height)
{
    if (from > to) std::swap(from, to);
    // Returns the area between the edge and a vertical line at x, for a row of height 1. A
    // vertical edge never reaches the division, since `from` equals `to`.
    const auto areaUpTo = [&](double x) {
        if (x <= from) return 0.0;
        return x < to ? (x - from) * (x - from) / (2 * (to - from)) : x - (from + to) / 2;
    };
    double before = 0;
    // An edge at 2.25 adds 0.75 to cell 2 and 0.25 to cell 3, so the running sum is 1 from there
    // on. An edge left of the band adds its full height to cell 0, as it still affects all pixels
    // to its right. One beyond the right end adds nothing.
    for (int x = std::max(0, Floor(from)), last = std::clamp(Floor(to) + 1, 0, width - 1); x <= last; ++x) {
        const double share = areaUpTo(x + 1) - areaUpTo(x);
        cells[x] += float((share - before) * height);
        before = share;
    }
}

void AddEdge(std::vector<float>& cells, const PixelRect& band, FloatPoint from, FloatPoint to)
{
    // Edges that go down count as positive and those that go up as negative, so the two sides of a
    // shape cancel each other to its right.
    const int direction = from.y < to.y ? 1 : -1;
    if (direction < 0) std::swap(from, to);
    if (from.y == to.y || !IsUsable(from) || !IsUsable(to)) return;
    const double slope = double(to.x - from.x) / (to.y - from.y);
    const auto across = [&](double y) { return from.x + (y - from.y) * slope - band.left; };
    for (int y = std::max(band.top, Floor(from.y)); y < band.bottom && y < to.y; ++y) {
        // An edge from 3.25 to 5.5 has the heights 0.75, 1 and 0.5 in rows 3, 4 and 5.
        const double top = std::max<double>(y, from.y), bottom = std::min<double>(y + 1, to.y);
        AddPiece(&cells[size_t(y - band.top) * band.Width()], band.Width(), across(top), across(bottom),
                 (bottom - top) * direction);
    }
}

Figure Arc(const FloatRect& box, double start, double sweep)
{
    const double radius = std::max(std::abs(box.width), std::abs(box.height)) / 2;
    // With the square root, the straight pieces of a full circle stay within about 0.08 pixels of
    // the true curve at any size between the limits. A radius of 100 gives 80 steps.
    const int steps = std::clamp(Truncated(std::sqrt(radius) * 8), 12, 720);
    Figure arc;
    for (int i = 0; i <= steps; ++i) {
        const double angle = (start + sweep * i / steps) * std::numbers::pi / 180;
        arc.push_back(box.Center() + FloatPoint{float(std::cos(angle) * box.width / 2),
                                                float(std::sin(angle) * box.height / 2)});
    }
    return arc;
}

} // namespace

// Repeats the first point at the end, because Outlined draws only between successive points.
// Filled would close the figure by itself.
Figure RectangleFigure(const FloatRect& rect)
{
    const float right = rect.x + rect.width, bottom = rect.y + rect.height;
    return {{rect.x, rect.y}, {right, rect.y}, {right, bottom}, {rect.x, bottom}, {rect.x, rect.y}};
}

Figure EllipseFigure(const FloatRect& box)
{
    return Arc(box, 0, 360);
}

Figure PieFigure(const FloatRect& box, double start, double sweep)
{
    // The angles are measured on the ellipse, not on a circle that is stretched afterwards.
    const auto onCircle = [&](double degrees) {
        // Finds the angle for Arc whose point lies in the wanted direction. In a box of 200 by
        // 100, 45 degrees become about 63.4, where both offsets from the centre are about 44.7.
        const double angle = degrees * std::numbers::pi / 180;
        return std::atan2(box.width * std::sin(angle), box.height * std::cos(angle)) * 180 / std::numbers::pi;
    };
    // atan2 jumps from 180 to -180, so the difference is brought into the range from 0 to below
    // 360. In a circle, a start of 90 and a sweep of 180 give -90 - 90 + 360 = 180.
    Figure pie = Arc(box, onCircle(start), std::fmod(onCircle(start + sweep) - onCircle(start) + 360, 360));
    pie.push_back(box.Center());
    pie.push_back(pie.front());
    return pie;
}

void AppendBezier(Figure& figure, FloatPoint first, FloatPoint second, FloatPoint to, int steps)
{
    // The curve starts at the last point, so the figure must not be empty. The point is copied
    // because push_back may move the elements.
    const FloatPoint from = figure.back();
    for (int step = 1; step <= steps; ++step) {
        const float t = float(step) / steps, u = 1 - t;
        figure.push_back(from * (u * u * u) + first * (3 * u * u * t) + second * (3 * u * t * t) +
                         to * (t * t * t));
    }
}

Figures Transformed(Figures figures, const Transform& transform)
{
    for (Figure& figure : figures) std::ranges::transform(figure, figure.begin(), transform);
    return figures;
}

Coverage::Coverage(const Figures& figures, float margin, const PixelRect& clip)
{
    // The comparisons below skip NaN, since it is never less than another value.
    FloatPoint least{1e7f, 1e7f}, most{-1e7f, -1e7f};
    for (const Figure& figure : figures)
        for (const FloatPoint point : figure) {
            least = {std::min(least.x, point.x), std::min(least.y, point.y)};
            most = {std::max(most.x, point.x), std::max(most.y, point.y)};
        }
    // Right and bottom are exclusive: points from 2.25 to 5.5 without a margin need the pixels 2
    // to 5, so the right end is 6.
    bounds = clip.Common({Floor(least.x - margin), Floor(least.y - margin), Floor(most.x + margin) + 1,
                          Floor(most.y + margin) + 1});
    shares.resize(size_t(bounds.Width()) * bounds.Height());
}

Coverage Coverage::Filled(const Figures& figures, const PixelRect& clip, FillRule rule)
{
    Coverage coverage(figures, 0, clip);
    const PixelRect bounds = coverage.bounds;
    const auto shareOf = [rule](float windings) {
        const int share = int(std::abs(windings) * 255 + 0.5f);
        // Winding limits the share, so overlapping parts stay filled. Otherwise the share rises
        // and falls with the number of windings: 1 gives 255, 1.5 gives 127 and 2 gives 0.
        return rule == Winding ? std::min(share, 255) : 255 - std::abs(share % 510 - 255);
    };
    std::vector<float> cells;
    for (int top = bounds.top; top < bounds.bottom; top += rowsAtOnce) {
        const PixelRect band{bounds.left, top, bounds.right, std::min(top + rowsAtOnce, bounds.bottom)};
        const int width = band.Width();
        cells.assign(size_t(width) * band.Height(), 0);
        for (const Figure& figure : figures)
            for (size_t i = 0; i < figure.size(); ++i) {
                // The first point is joined to the last, so open figures are filled as if they
                // were closed.
                const FloatPoint from = figure[i > 0 ? i - 1 : figure.size() - 1], to = figure[i];
                if (std::max(from.y, to.y) > band.top && std::min(from.y, to.y) < band.bottom)
                    AddEdge(cells, band, from, to);
            }

        const float* cell = cells.data();
        uint8_t* shares = &coverage.shares[coverage.Index(band.left, top)];
        for (int y = band.top; y < band.bottom; ++y) {
            float windings = 0;
            for (int x = 0, share = 0; x < width; ++x, ++cell) {
                // The share changes only where an edge has left a difference, so the inside of a
                // shape needs no calculation.
                if (*cell != 0) share = shareOf(windings += *cell);
                *shares++ = uint8_t(share);
            }
        }
    }
    return coverage;
}

Coverage Coverage::Outlined(const Figures& figures, float width, const PixelRect& clip)
{
    // Written this way, the test catches NaN too. The result then covers nothing.
    if (!(width > 0)) return {{}, 0, clip};
    width = std::min(width, 1000.f);
    // The margin is at least as large as `reach` in AddLine, so the bounds don't cut off the soft
    // border.
    Coverage coverage(figures, width / 2 + 1, clip);
    for (const Figure& figure : figures)
        for (size_t i = 1; i < figure.size(); ++i)
            if (IsUsable(figure[i - 1]) && IsUsable(figure[i]))
                coverage.AddLine(figure[i - 1], figure[i], width);
    return coverage;
}

// The coverage depends on the distance to the line, which makes ends and corners round.
void Coverage::AddLine(FloatPoint from, FloatPoint to, float width)
{
    if (from.y > to.y) std::swap(from, to);
    const FloatPoint along = to - from;
    // The border fades over one pixel: with width 3, the coverage is full up to a distance of 1,
    // half at 1.5 and zero at 2. Lines thinner than a pixel are drawn one pixel wide but paler.
    const float reach = std::max(width, 1.f) / 2 + 0.5f, strength = std::min(width, 1.f) * 255;
    // A line without length gets the factor 0, so `nearest` stays 0 and a round dot is drawn.
    const float squared = along.x * along.x + along.y * along.y,
                perSquared = squared > 1e-9f ? 1 / squared : 0;
    const auto across = [&](float y, float ifFlat) {
        // A flat line has no single x for a height. The two calls then return its two ends, so its
        // whole length is tested.
        return along.y > 1e-6f ? from.x + along.x * std::clamp((y - from.y) / along.y, 0.f, 1.f) : ifFlat;
    };
    const int bottom = std::min(bounds.bottom, Floor(to.y + reach + 0.5f));
    for (int y = std::max(bounds.top, Floor(from.y - reach + 0.5f)); y < bottom; ++y) {
        // Only the pixels that the line can reach in this row are tested, because the line may be long and
        // flat.
        const float upper = across(y + 0.5f - reach, from.x), lower = across(y + 0.5f + reach, to.x);
        const int right = std::min(bounds.right, Floor(std::max(upper, lower) + reach + 0.5f));
        for (int x = std::max(bounds.left, Floor(std::min(upper, lower) - reach + 0.5f)); x < right; ++x) {
            uint8_t& share = shares[Index(x, y)];
            if (share == 255) continue;
            const FloatPoint offset = FloatPoint{x + 0.5f, y + 0.5f} - from;
            const float nearest =
                std::clamp((offset.x * along.x + offset.y * along.y) * perSquared, 0.f, 1.f);
            const FloatPoint away = offset - along * nearest;
            const float covered = std::clamp(reach - std::sqrt(away.x * away.x + away.y * away.y), 0.f, 1.f);
            // Takes the maximum instead of the sum, so that joints and crossings of lines don't
            // become darker.
            share = std::max(share, uint8_t(covered * strength + 0.5f));
        }
    }
}

void Coverage::Intersect(const Coverage& other)
{
    // Goes through all of its own pixels, unlike Subtract, because those beyond the other's bounds
    // must be considered too. At is therefore also called with points outside those bounds.
    for (int y = bounds.top; y < bounds.bottom; ++y)
        for (int x = bounds.left; x < bounds.right; ++x)
            if (uint8_t& share = shares[Index(x, y)]) share = uint8_t(share * other.At(x, y) / 255);
}

void Coverage::Subtract(const Coverage& other)
{
    const PixelRect common = bounds.Common(other.bounds);
    for (int y = common.top; y < common.bottom; ++y)
        for (int x = common.left; x < common.right; ++x)
            shares[Index(x, y)] = uint8_t(std::max(0, At(x, y) - other.At(x, y)));
}

void Coverage::Paint(PixelImage& target, Pixel color) const
{
    if (Alpha(color) > 0) PaintWith(target, [color](int, int) { return color; });
}

void FillFigure(PixelImage& target, const Figure& figure, Pixel color)
{
    Coverage::Filled({figure}, target.Bounds()).Paint(target, color);
}

void OutlineFigure(PixelImage& target, const Figure& figure, float width, Pixel color)
{
    Coverage::Outlined({figure}, width, target.Bounds()).Paint(target, color);
}

LinearGradient::LinearGradient(FloatPoint from, Pixel first, FloatPoint to, Pixel second)
    : first(first), second(second)
{
    const FloatPoint along = to - from, offset = FloatPoint{0.5f, 0.5f} - from;
    // The scalar product with `step` grows from 0 at `from` to 255 at `to`. The lower limit avoids
    // a division by zero if both points are equal.
    step = along * (255 / std::max(1e-6f, along.x * along.x + along.y * along.y));
    // This is the value at the centre of pixel 0, 0, plus 0.5 for rounding. From 0 to 100 along x,
    // `step` is 2.55 and `start` is 1.775.
    start = offset.x * step.x + offset.y * step.y + 0.5f;
}
