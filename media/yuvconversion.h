// Turns film pictures into pixels of 32 bits and back: planes of 8 bits whose colours have half the width and
// height. Each value becomes the nearest one. A colour counts for all four of its pixels, so that a picture
// that goes there and back stays as it was. Nothing here needs Windows.
#pragma once

#include <cstddef>
#include <cstdint>

struct YuvPicture
{
    uint8_t *luma, *blueDifference, *redDifference;
    ptrdiff_t lumaStride, blueStride, redStride;
};

// Rows of blue, green, red and alpha.
struct PixelRows
{
    uint8_t* first;
    ptrdiff_t stride;
};

class YuvConversion
{
public:
    // The shares of red and of blue in the brightness, and whether black is 0 and white 255, not 16 and 235.
    YuvConversion(double redShare, double blueShare, bool fullRange);

    // Both convert the rows from `top` up to `bottom`. The first is even, and so is the last unless the
    // picture ends there.
    void ToPixels(const YuvPicture& source, const PixelRows& target, int width, int top, int bottom) const;
    void FromPixels(const PixelRows& source, const YuvPicture& target, int width, int top, int bottom) const;

private:
    // Fractions of 1 << 13 for the way to pixels and of 1 << 15 for the way back.
    struct Weights
    {
        int16_t luma, blueOfBlue, greenOfBlue, greenOfRed, redOfRed;
        int32_t blueOffset, greenOffset, redOffset;
    } toPixels;
    struct Sum
    {
        int16_t blue, green, red;
        int32_t offset;
    } luma, blueDifference, redDifference;
};
