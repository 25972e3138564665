// Effects that average neighbouring pixels.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// Beyond the image its edge repeats.
struct GaussianBlurEffect
{
    void Apply(PixelImage& image) const;
    // How many pixels to each side count: at most 10, without those too faint to change a level.
    int HalfWidth() const;

    int radius;
};

// The blurred and brightened image shines through the sharp one.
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

// Streaks toward a centre, which lies off the image's own by halves of its width and height: -2 to 2.
struct RadialBlurEffect
{
    void Apply(PixelImage& image) const;

    int strength;
    double offsetX, offsetY;
};
