// Scales and blurs pictures by weighted sums of neighbouring pixels, first in columns and then in rows.
#pragma once

#include <functional>
#include <vector>

#include "editor/effects/pixels/pixelimage.h"

// The source pixels that contribute to each pixel of the result, along one axis.
struct Taps
{
    // Result i is centred on the source position `start + i * step` and uses all pixels within `reach`. The
    // kernel returns the weight for a distance. The last pixel is repeated beyond the edges.
    Taps(int sourceSize, int resultSize, double start, double step, double reach,
         const std::function<double(double)>& kernel);

    int count;                    // for each result; always even
    std::vector<int> first;       // never decreases
    std::vector<int16_t> weights; // those of a result add up to 1 << 14
};

// Passes each row of the result to the function, on any thread. The fourth bytes contain the alpha.
void Convolve(const PixelImage& source, const Taps& across, const Taps& down,
              const std::function<void(int y, const Pixel* row)>& take);
