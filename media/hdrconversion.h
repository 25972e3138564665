// Converts the YUV pictures of HDR films, and of others with the wide colours of BT.2020, to pixels for an
// ordinary screen. Nothing here needs Windows.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

// How the values of a film depend on the light.
enum class FilmLight
{
    Standard, // not HDR
    Hlg,      // "hybrid log-gamma", which phones record
    Pq,       // "perceptual quantizer", used by HDR10
};

struct HdrFormat
{
    FilmLight light = FilmLight::Standard;
    bool wideColors = true; // the primary colours of BT.2020 instead of BT.709
    bool fullRange = false;
    double redShare = 0.2627, blueShare = 0.0593; // of the brightness

    bool operator==(const HdrFormat&) const = default;
};

// Planes with 10 bits in 16 for each value. The colour planes have half the width and height. The strides
// are in bytes.
struct DeepYuvPicture
{
    const uint8_t *luma, *blueDifference, *redDifference;
    ptrdiff_t lumaStride, blueStride, redStride;
};

class HdrConversion
{
public:
    explicit HdrConversion(const HdrFormat& format);

    // Writes blue, green, red and alpha for the rows from `top` up to `bottom`.
    void ToPixels(const DeepYuvPicture& source, uint8_t* pixels, ptrdiff_t stride, int width, int top,
                  int bottom) const;

private:
    // The pixels for evenly spaced values of luma and both colours. Those in between are interpolated.
    std::vector<int16_t> table;
};
