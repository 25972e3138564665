// Scales and rotates pictures with a choice of filters, and of colours outside their edges.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// The filter that calculates colours between pixels. Later ones use more pixels.
enum class Interpolation
{
    Nearest,
    Linear,
    Cubic, // sharp
    SoftCubic,
    Spline, // slightly blurred
    Lanczos,
    Hermite,
    Average // for reducing pictures
};

// If a picture is reduced, only Nearest skips pixels.
PixelImage Resampled(const PixelImage& picture, int width, int height, Interpolation interpolation);

struct Rotation
{
    enum BeyondEdge
    {
        CornerColor, // the colour of the upper left pixel
        ClearBlack,
        Background,
        Wrapped,  // repeats the picture
        Repeated, // repeats the pixels at the edge
        Mirrored,
        Clear
    };

    double degrees = 0;   // clockwise
    bool keepSize = true; // false: the result contains the whole picture
    Interpolation interpolation = Interpolation::Linear;
    BeyondEdge beyondEdge = Clear;
    Pixel background = opaqueBlack;
};
PixelImage Turned(const PixelImage& picture, const Rotation& rotation);
