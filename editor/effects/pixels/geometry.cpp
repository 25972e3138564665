/*
 * Builds affine transforms for stretching and turning, and chains two of them into one.
 */
#include "editor/effects/pixels/geometry.h"

#include <cmath>
#include <numbers>

Transform Transform::Stretch(const FloatRect& from, const FloatRect& to)
{
    const float x = from.width > 0 ? to.width / from.width : 1;
    const float y = from.height > 0 ? to.height / from.height : 1;
    return {{to.x - from.x * x, to.y - from.y * y}, {x, 0}, {0, y}};
}

Transform Transform::Turn(double degrees, FloatPoint center)
{
    const double angle = std::fmod(degrees, 360) * std::numbers::pi / 180;
    // Makes quarter turns exact, so that they move whole pixels.
    const auto tidy = [](double value) { return std::abs(value) < 1e-9 ? 0.f : float(value); };
    const float sine = tidy(std::sin(angle)), cosine = tidy(std::cos(angle));
    Transform turn{{}, {cosine, sine}, {-sine, cosine}};
    // With a zero origin, turn(center) shows where the centre would land, and the difference
    // brings it back. A quarter turn around (2, 1) gives the origin (3, -1).
    turn.origin = center - turn(center);
    return turn;
}

Transform Transform::Then(const Transform& next) const
{
    // Unit vectors are directions, so they must pass through `next` without its origin.
    const Transform steps{{}, next.alongX, next.alongY};
    return {next(origin), steps(alongX), steps(alongY)};
}
