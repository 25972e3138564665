// Pictures with few colours.
#pragma once

#include <vector>

#include "editor/effects/pixels/pixelimage.h"

// The colours that show the picture best: for 4 bits at most 16 of them, for 8 bits at most 256.
std::vector<Pixel> OwnPalette(const PixelImage& image, int bits, int colors);
// Black and white; the 16 colours of old screens; or 216 colours that lie evenly apart.
std::vector<Pixel> UsualPalette(int bits);
// The one of the palette, which is not empty, that comes closest to the colour.
Pixel NearestColor(const std::vector<Pixel>& palette, Pixel pixel);

// Every pixel becomes the nearest colour of the palette. With `diffuse`, what it is off goes on to its
// neighbours, so that areas keep their colour.
void ReduceColors(PixelImage& image, const std::vector<Pixel>& palette, bool diffuse);
// Black and white in a pattern that is denser where the picture is darker.
void OrderDots(PixelImage& image);
