// Points, rectangles and transforms for drawing. Nothing here needs Windows.
#pragma once

#include <algorithm>
#include <cstdint>

// Rounds towards zero. Numbers from files can have any value, so the result is limited.
inline int Truncated(double value)
{
    constexpr double limit = 1 << 24;
    return value == value ? int(std::clamp(value, -limit, limit)) : 0;
}
inline int PercentOf(int whole, double percent)
{
    return Truncated(whole * percent / 100);
}

struct PixelRect
{
    static PixelRect At(int x, int y, int width, int height) { return {x, y, x + width, y + height}; }
    // Converts from a rectangle of Windows.
    template<class Rect>
    static PixelRect Of(const Rect& rect)
    {
        return {int(rect.left), int(rect.top), int(rect.right), int(rect.bottom)};
    }

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool IsEmpty() const { return right <= left || bottom <= top; }
    bool Contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
    PixelRect Moved(int x, int y) const { return {left + x, top + y, right + x, bottom + y}; }
    PixelRect Shrunk(int all) const { return {left + all, top + all, right - all, bottom - all}; }
    PixelRect Common(const PixelRect& other) const
    {
        const PixelRect common{std::max(left, other.left), std::max(top, other.top),
                               std::min(right, other.right), std::min(bottom, other.bottom)};
        return common.IsEmpty() ? PixelRect{} : common;
    }
    // Returns the smallest rectangle that contains both.
    PixelRect Joined(const PixelRect& other) const
    {
        if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
        return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
                std::max(bottom, other.bottom)};
    }
    // Returns the part whose edges are given in percent. An empty rectangle stands for the whole.
    PixelRect Part(const PixelRect& percent) const
    {
        if (percent.IsEmpty()) return *this;
        return PixelRect{PercentOf(Width(), percent.left), PercentOf(Height(), percent.top),
                         PercentOf(Width(), percent.right), PercentOf(Height(), percent.bottom)}
            .Moved(left, top);
    }
    bool operator==(const PixelRect&) const = default;

    int left = 0, top = 0, right = 0, bottom = 0;
};

// Pixel (0, 0) covers the area from point (0, 0) to point (1, 1).
struct FloatPoint
{
    FloatPoint operator+(FloatPoint other) const { return {x + other.x, y + other.y}; }
    FloatPoint operator-(FloatPoint other) const { return {x - other.x, y - other.y}; }
    FloatPoint operator*(float factor) const { return {x * factor, y * factor}; }
    bool operator==(const FloatPoint&) const = default;

    float x = 0, y = 0;
};

struct FloatRect
{
    static FloatRect Of(const PixelRect& rect)
    {
        return {float(rect.left), float(rect.top), float(rect.Width()), float(rect.Height())};
    }

    bool IsEmpty() const { return !(width > 0 && height > 0); }
    FloatPoint Center() const { return {x + width / 2, y + height / 2}; }
    // Returns the part that is given in percent.
    FloatRect Part(const FloatRect& percent) const
    {
        return {x + width * percent.x / 100, y + height * percent.y / 100, width * percent.width / 100,
                height * percent.height / 100};
    }
    PixelRect Pixels() const
    {
        return {Truncated(x), Truncated(y), Truncated(x + width), Truncated(y + height)};
    }
    bool operator==(const FloatRect&) const = default;

    float x = 0, y = 0, width = 0, height = 0;
};

// An affine transform. It consists of the new origin and the new unit vectors.
struct Transform
{
    static Transform Move(FloatPoint by) { return {by}; }
    static Transform Stretch(const FloatRect& from, const FloatRect& to);
    static Transform Turn(double degrees, FloatPoint center); // clockwise

    FloatPoint operator()(FloatPoint point) const { return origin + alongX * point.x + alongY * point.y; }
    Transform Then(const Transform& next) const;

    FloatPoint origin, alongX{1, 0}, alongY{0, 1};
};
