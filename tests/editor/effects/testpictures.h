// Small pictures for the tests of drawing, and functions that compare them. Nothing here needs Windows.
#pragma once

#include <ostream>

#include "editor/effects/pixels/randomnumbers.h"
#include "editor/effects/pixels/filters/pixelloops.h"

constexpr Pixel Rgb(int red, int green, int blue)
{
    return Argb(255, red, green, blue);
}
constexpr Pixel pureRed = Rgb(255, 0, 0), pureGreen = Rgb(0, 255, 0), pureBlue = Rgb(0, 0, 255);

template<class Function>
PixelImage Painted(int width, int height, const Function& colorAt, bool hasAlpha = false)
{
    PixelImage image(width, height, hasAlpha);
    FillPixels(image, colorAt);
    return image;
}

// Returns a colour that identifies the pixel: red contains x, and green contains y.
constexpr Pixel Born(int x, int y)
{
    return Rgb(x & 255, y & 255, 0);
}
inline PixelImage Numbered(int width, int height)
{
    return Painted(width, height, Born);
}

// Returns random pixels. Without alpha, the fourth byte is also random, as in bitmaps from GDI.
inline PixelImage Speckled(int width, int height, bool hasAlpha = false)
{
    return Painted(
        width, height, [](int x, int y) { return Pixel(RandomNumbers(x, y).Next()) * 3; }, hasAlpha);
}

// Returns the largest difference between two channels.
inline int Difference(Pixel a, Pixel b)
{
    return std::max({std::abs(Alpha(a) - Alpha(b)), std::abs(Red(a) - Red(b)), std::abs(Green(a) - Green(b)),
                     std::abs(Blue(a) - Blue(b))});
}

// The smallest rectangle that contains all pixels for which the test returns true, and their number.
struct Found
{
    PixelRect bounds;
    int count = 0;
};
template<class Test>
Found FindPixels(const PixelImage& image, const Test& test)
{
    Found found;
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            if (!test(x, y)) continue;
            const PixelRect old = found.count++ ? found.bounds : PixelRect{x, y, x, y};
            found.bounds = {std::min(old.left, x), old.top, std::max(old.right, x + 1), y + 1};
        }
    return found;
}
inline Found FindColor(const PixelImage& image, Pixel color, int tolerance = 0)
{
    return FindPixels(image, [&](int x, int y) { return Difference(image.At(x, y), color) <= tolerance; });
}
inline Found Differences(const PixelImage& a, const PixelImage& b, int tolerance = 0)
{
    if (a.Bounds() != b.Bounds()) return {a.Bounds(), a.Width() * a.Height() + 1};
    return FindPixels(a, [&](int x, int y) { return Difference(a.At(x, y), b.At(x, y)) > tolerance; });
}

inline void PrintTo(const PixelRect& rect, std::ostream* out)
{
    *out << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom;
}
