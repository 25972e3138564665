// Draws one picture into another. What lies outside the target is left out and costs nothing; the two must
// not share pixels. An opacity runs from 0 to 255.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// Stretches the picture over the place, with a Catmull-Rom filter: text stays sharp when it grows and
// readable when it shrinks. An opaque picture in its own size is copied.
void DrawScaled(PixelImage& target, const PixelRect& place, const PixelImage& picture, int opacity = 255);
PixelImage Scaled(const PixelImage& picture, int width, int height);

// Stretches the picture over the place and then moves the place as the transform says. The edges are smooth.
void DrawTransformed(PixelImage& target, const PixelRect& place, const Transform& transform,
                     const PixelImage& picture, int opacity = 255);
// Clockwise about its centre, in its own size. What it no longer covers is transparent.
PixelImage Rotated(const PixelImage& picture, double degrees);
