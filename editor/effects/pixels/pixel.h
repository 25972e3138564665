// A pixel and its basic operations.
#pragma once

#include <algorithm>
#include <cstdint>

// 0xAARRGGBB, which is blue, green, red and alpha in memory. The colours aren't premultiplied.
using Pixel = uint32_t;
// A colour in the format of Windows and the project's files: 0x00BBGGRR.
using ColorRef = uint32_t;

constexpr Pixel opaqueBlack = 0xFF000000, opaqueWhite = 0xFFFFFFFF, clearWhite = 0x00FFFFFF;

constexpr int Alpha(Pixel pixel)
{
    return pixel >> 24;
}
constexpr int Red(Pixel pixel)
{
    return pixel >> 16 & 255;
}
constexpr int Green(Pixel pixel)
{
    return pixel >> 8 & 255;
}
constexpr int Blue(Pixel pixel)
{
    return pixel & 255;
}
constexpr Pixel Argb(int alpha, int red, int green, int blue)
{
    return Pixel(alpha) << 24 | red << 16 | green << 8 | blue;
}
constexpr Pixel WithAlpha(Pixel color, int alpha)
{
    return (color & 0xFFFFFF) | Pixel(alpha) << 24;
}
constexpr Pixel FromColorRef(ColorRef color, int alpha = 255)
{
    return Argb(alpha, Blue(color), Green(color), Red(color));
}
constexpr ColorRef ToColorRef(Pixel pixel)
{
    return FromColorRef(pixel, 0);
}

constexpr int ClampByte(int value)
{
    return std::clamp(value, 0, 255);
}
constexpr int RoundToByte(double value)
{
    return int(std::clamp(value, 0.0, 255.0) + 0.5);
}
constexpr int AlphaOfPercent(int opacity)
{
    return std::clamp(opacity, 0, 100) * 255 / 100;
}
constexpr int GrayLevel(Pixel pixel)
{
    return (Red(pixel) * 30 + Green(pixel) * 59 + Blue(pixel) * 11) / 100;
}

// Interpolates all four bytes. A share of 0 returns the first pixel, and 255 the second one.
constexpr Pixel Mix(Pixel from, Pixel to, int share)
{
    const auto spread = [](uint64_t pixel) { return (pixel | pixel << 24) & 0x00FF00FF00FF00FF; };
    uint64_t sum = spread(from) * (255 - share) + spread(to) * share + 0x0080008000800080;
    sum = (sum + (sum >> 8 & 0x00FF00FF00FF00FF)) >> 8 & 0x00FF00FF00FF00FF;
    return Pixel(sum | sum >> 24);
}

constexpr Pixel AlphaBlendOver(Pixel below, Pixel above)
{
    const int upper = Alpha(above), lower = Alpha(below);
    if (upper == 0) return lower == 0 ? clearWhite : below;
    if (lower == 0 || upper == 255) return above;
    const int ofAbove = upper * 255, ofBelow = lower * (255 - upper), total = ofAbove + ofBelow;
    const auto mixed = [&](auto channel) {
        return (channel(above) * ofAbove + channel(below) * ofBelow) / total;
    };
    return Argb(total / 255, mixed(Red), mixed(Green), mixed(Blue));
}
