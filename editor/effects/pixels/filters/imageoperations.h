// Operations of a picture editor, on the whole image.
#pragma once

#include <array>

#include "editor/effects/pixels/pixelimage.h"

void GrayScale(PixelImage& image);
// Spreads the brightness so that all levels are about equally frequent.
void HistogramEqualize(PixelImage& image);
// Mixes in a hue and a saturation (each 0 to 255) at the pixel's own lightness. The blend runs from 0 to 1.
void Colorize(PixelImage& image, int hue, int saturation, double blend);
// Each channel becomes the weighted sum around it, divided and moved. The kernel is given row by row.
void Filter(PixelImage& image, const std::array<int, 9>& kernel, int divisor, int offset);
// Shears about the pivot. What comes from outside is black.
void Skew(PixelImage& image, double gainX, double gainY, int pivotX, int pivotY, bool interpolate);

// These work within a radius around the centre; 0 reaches the corners. 100 is their usual strength.
void Bulge(PixelImage& image, int radius, double strength); // above 100 the middle grows, below it shrinks
void Swirl(PixelImage& image, int radius, double strength); // degrees at the centre, less and less outward
void WrapPolar(PixelImage& image, int radius, double strength); // the top row becomes the centre

// Magnifies the middle of the largest circle that fits. A strength of 0 or less does nothing.
void FisheyeRemap(PixelImage& image, double strength);
// As on a ball that spans the longer side. What comes from outside takes the first pixel's colour.
void SphereRemap(PixelImage& image, bool interpolate);
