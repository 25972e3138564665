// Reduces the number of colours in a picture.
#pragma once

#include <vector>

#include "editor/effects/pixels/pixelimage.h"

// Returns the most suitable colours for the picture: at most 16 for 4 bits, and at most 256 for 8 bits.
std::vector<Pixel> OwnPalette(const PixelImage& image, int bits, int colors);
// Returns black and white, the 16 standard colours, or 216 evenly distributed colours.
std::vector<Pixel> UsualPalette(int bits);
// Returns the most similar colour of the palette, which must not be empty.
Pixel NearestColor(const std::vector<Pixel>& palette, Pixel pixel);

// The usual ways to distribute the error of a pixel to its neighbours, which preserves the average colour.
enum class Diffusion
{
    None,
    FloydSteinberg,
    Burkes,
    Stucki
};
// Replaces each pixel by the nearest colour of the palette.
void ReduceColors(PixelImage& image, const std::vector<Pixel>& palette, Diffusion diffusion);
// Converts to black and white dots, which are denser in dark areas.
void OrderDots(PixelImage& image);
