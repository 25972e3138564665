// Loops over all pixels of an image, which run on several processors.
#pragma once

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/pixelimage.h"

// Sets each pixel to the function's result for its x and y.
template<class Function>
void FillPixels(PixelImage& image, const Function& function)
{
    ForEachRow(image.Bounds(), [&](int y) {
        Pixel* row = image.Row(y);
        for (int x = 0, width = image.Width(); x < width; ++x) row[x] = function(x, y);
    });
}

// Sets each pixel to the function's result for its colour. The function is called once for a run of equal
// pixels, which are common in pictures of a screen.
template<class Function>
void MapPixels(PixelImage& image, const Function& function)
{
    const Pixel solid = image.HasAlpha() ? 0 : opaqueBlack;
    ForEachRow(image.Bounds(), [&](int y) {
        Pixel* row = image.Row(y);
        Pixel last = ~row[0], result = 0;
        for (int x = 0, width = image.Width(); x < width; ++x) {
            if (row[x] != last) result = function((last = row[x]) | solid);
            row[x] = result;
        }
    });
}

// Sets each pixel to the function's result for a copy of the image, x and y.
template<class Function>
void RemapPixels(PixelImage& image, const Function& function)
{
    const PixelImage copy = image.Copy();
    if (copy.IsValid()) FillPixels(image, [&](int x, int y) { return function(copy, x, y); });
}

// Returns the pixel, or the nearest one inside the image.
inline Pixel Nearest(const PixelImage& image, int x, int y)
{
    return image.At(std::clamp(x, 0, image.Width() - 1), std::clamp(y, 0, image.Height() - 1));
}

// Keeps the alpha of the pixel and gets the colours from the function for Red, Green and Blue.
template<class Function>
Pixel EachChannel(Pixel pixel, const Function& function)
{
    return Argb(Alpha(pixel), function([](Pixel of) { return Red(of); }),
                function([](Pixel of) { return Green(of); }), function([](Pixel of) { return Blue(of); }));
}

constexpr Pixel Gray(Pixel pixel, int level)
{
    return Argb(Alpha(pixel), level, level, level);
}
