// Effects that move pixels. Values outside their range are limited.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// Waves in rings around the centre.
struct RippleEffect
{
    void Apply(PixelImage& image) const;

    int wavelength, amplitude;
    double phase;
};

// Bends the image like a flag. Uncovered areas are black, or transparent if the image has alpha.
struct ColumnWaveEffect
{
    void Apply(PixelImage& image) const;

    int depth, waves;
};

// Shifts the rows horizontally. Pixels that leave on one side appear on the other.
struct WaveEffect
{
    void Apply(PixelImage& image) const;

    int wavelength, amplitude;
    bool sine; // otherwise a triangle wave
};

// Looks like tilted glass tiles.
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
