// Effects that move pixels. Settings out of range are brought into it.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// Rings around the centre.
struct RippleEffect
{
    void Apply(PixelImage& image) const;

    int wavelength, amplitude;
    double phase;
};

// Lifts the image and bends it like a flag. It leaves black behind, or nothing in an image with alpha.
struct ColumnWaveEffect
{
    void Apply(PixelImage& image) const;

    int depth, waves;
};

// Shifts the rows sideways; what leaves at one side comes in at the other.
struct WaveEffect
{
    void Apply(PixelImage& image) const;

    int wavelength, amplitude;
    bool sine; // else a triangle
};

// Tiles of glass, set at an angle.
struct TangentWaveEffect
{
    void Apply(PixelImage& image) const;

    int wavelength, amplitude, degrees;
};

struct ScatterEffect
{
    void Apply(PixelImage& image) const;

    int amount;
    int64_t seed;
};

struct RowJitterEffect
{
    void Apply(PixelImage& image) const;

    int amount;
    int64_t seed;
};
