// Effects that average neighbouring pixels.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// The edge of the image is repeated outside.
struct GaussianBlurEffect
{
    void Apply(PixelImage& image) const;
    // Returns how many pixels on each side are included: at most 10.
    int HalfWidth() const;

    int radius;
};

// Blurs with any deviation, in pixels. Its cost hardly depends on it.
struct WideBlurEffect
{
    void Apply(PixelImage& image) const;

    double deviation;
};

// Blends the image with a blurred and brightened copy.
struct SoftGlowEffect
{
    void Apply(PixelImage& image) const;

    int radius, brightness, contrast;
};

struct PencilSketchEffect
{
    void Apply(PixelImage& image) const;

    int radius, contrast;
};

// Blurs towards a centre. Its offset, -2 to 2, is measured in halves of the width and height.
struct RadialBlurEffect
{
    void Apply(PixelImage& image) const;

    int strength;
    double offsetX, offsetY;
};
