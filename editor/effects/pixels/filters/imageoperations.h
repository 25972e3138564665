// Operations of an image editor. They change the whole image.
#pragma once

#include <array>

#include "editor/effects/pixels/pixelimage.h"

void GrayScale(PixelImage& image);
// Changes the brightness so that all levels are about equally frequent.
void HistogramEqualize(PixelImage& image);
// Blends in a hue and a saturation (each 0 to 255) and keeps the lightness. The blend ranges from 0 to 1.
void Colorize(PixelImage& image, int hue, int saturation, double blend);
// Calculates a weighted sum for each channel, divides it and adds the offset. The kernel has three rows.
void Filter(PixelImage& image, const std::array<int, 9>& kernel, int divisor, int offset);
// Shears the image around the pivot. Areas from outside are black.
void Skew(PixelImage& image, double gainX, double gainY, int pivotX, int pivotY, bool interpolate);

// Change the pixels within a radius around the centre, or all if it is 0. The usual strength is 100.
void Bulge(PixelImage& image, int radius, double strength);     // above 100 enlarges the centre
void Swirl(PixelImage& image, int radius, double strength);     // degrees at the centre
void WrapPolar(PixelImage& image, int radius, double strength); // the top row becomes the centre

// Magnifies the centre of the largest circle that fits. Does nothing for a strength of 0 or less.
void FisheyeRemap(PixelImage& image, double strength);
// Maps the image to a ball whose diameter is the longer side.
void SphereRemap(PixelImage& image, bool interpolate);
