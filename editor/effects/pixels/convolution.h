// Weighted sums of neighbouring pixels, first down the columns and then along the rows: scaling and blurring.
#pragma once

#include <functional>
#include <vector>

#include "editor/effects/pixels/pixelimage.h"

// For each pixel of the result along one axis, the pixels of the source that it is made of.
struct Taps
{
    // Result i is centred on source position `start + i * step` and takes what lies within the reach. The
    // kernel gives the weight for a distance. Beyond its ends the source repeats its last pixel.
    Taps(int sourceSize, int resultSize, double start, double step, double reach,
         const std::function<double(double)>& kernel);

    int count;                    // for each result; even
    std::vector<int> first;       // never falls
    std::vector<int16_t> weights; // those of a result add up to 1 << 14
};

// Hands over each row of the result, on any thread. Its fourth bytes are true alphas.
void Convolve(const PixelImage& source, const Taps& across, const Taps& down,
              const std::function<void(int y, const Pixel* row)>& take);
