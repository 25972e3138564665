// Edges and noise.
#pragma once

#include <span>

#include "editor/effects/pixels/pixelimage.h"

// The outermost pixels count as having no edge.
struct SobelEdgeFilter
{
    void Apply(PixelImage& image) const;

    bool blend = false; // mixes the edges half and half into the image, instead of drawing them dark on white
};

// Moves each channel of each pixel by up to half the amount, up or down.
void AddRandomNoise(PixelImage& image, int amount, int64_t seed);

// Puts the points on one ray from the rectangle's centre, each at the distance that it had.
void PlacePointsAtAngle(const PixelRect& rect, std::span<FloatPoint> points, double radians);
