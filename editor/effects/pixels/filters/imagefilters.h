// Filters for edges and noise.
#pragma once

#include "editor/effects/pixels/pixelimage.h"

// The outermost pixels are treated as having no edge.
struct SobelEdgeFilter
{
    void Apply(PixelImage& image) const;

    bool blend = false; // blends the edges with the image, instead of drawing them dark on white
};

// Changes each channel of each pixel by up to half the amount.
void AddRandomNoise(PixelImage& image, int amount, int64_t seed);
