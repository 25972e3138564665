// Draws one picture on another. Parts outside the target are skipped. The pictures must not share pixels.
// Opacities range from 0 to 255.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// Scales the picture to the place with a Catmull-Rom filter, which keeps text sharp and readable. An opaque
// picture in its original size is copied.
void DrawScaled(PixelImage& target, const PixelRect& place, const PixelImage& picture, int opacity = 255);
PixelImage Scaled(const PixelImage& picture, int width, int height);
// Returns the picture itself, or a smaller copy if it has more pixels than this.
SharedImage WithFewerPixels(SharedImage picture, int64_t mostPixels);
// Returns the size that a picture needs to be drawn at the place. It is smaller than a place that is far
// larger than usual frames, which would need too much memory and time.
PixelRect SizeFor(const PixelRect& place);

// Scales the picture to the place and then applies the transform. The edges are smooth.
void DrawTransformed(PixelImage& target, const PixelRect& place, const Transform& transform,
                     const PixelImage& picture, int opacity = 255);
// Rotates the picture clockwise around its centre without changing its size. Uncovered areas are transparent.
PixelImage Rotated(const PixelImage& picture, double degrees);
