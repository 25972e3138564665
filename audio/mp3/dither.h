// Reduces the number of bits of one channel's samples, and shapes the noise so that it is hardly audible.
// Nothing here needs Windows.
#pragma once

#include <algorithm>
#include <cstdint>

// Returns a fixed-point number with 28 fractional bits: 1 << 28 is full scale.
inline int32_t FixedSample(float value)
{
    constexpr float one = 1 << 28;
    return int32_t(std::min(std::max(-2 * one, value * one), 2 * one));
}

struct Dither
{
    // Returns the sample with its lowest bits cleared.
    int32_t operator()(int32_t exact, int lostBits)
    {
        const int32_t lost = (1 << lostBits) - 1, before = int32_t(random & uint32_t(lost));
        random = random * 1664525 + 1013904223;
        const int32_t noise = int32_t(random & uint32_t(lost)) - before + (lost + 1) / 2;
        const int32_t shaped = exact + errors[2] - errors[1] + errors[0], rounded = (shaped + noise) & ~lost;
        errors[2] = errors[1];
        errors[1] = errors[0] >> 1;
        errors[0] = shaped - rounded; // without clipping, which later samples can't compensate
        return rounded;
    }

    int32_t errors[3]{};
    uint32_t random = 0;
};
