// Scales and turns pictures with a choice of filters, and of what lies beyond their edges.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// How colours between pixels are found; the later ones look at more neighbours.
enum class Interpolation
{
    Nearest,
    Linear,
    Cubic, // sharp
    SoftCubic,
    Spline, // blurs a little
    Lanczos,
    Hermite,
    Average // for pictures that shrink
};

// Only Nearest leaves pixels out when the picture shrinks.
PixelImage Resampled(const PixelImage& picture, int width, int height, Interpolation interpolation);

struct Rotation
{
    enum BeyondEdge
    {
        CornerColor, // that of the pixel at the top left
        ClearBlack,
        Background,
        Wrapped,  // the picture begins again
        Repeated, // the last pixel goes on
        Mirrored,
        Clear
    };

    double degrees = 0;   // clockwise
    bool keepSize = true; // else the result holds the whole picture
    Interpolation interpolation = Interpolation::Linear;
    BeyondEdge beyondEdge = Clear;
    Pixel background = opaqueBlack;
};
PixelImage Turned(const PixelImage& picture, const Rotation& rotation);
