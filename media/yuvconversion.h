// Converts YUV pictures, whose colour planes have half the width and height, to pixels of 32 bits and back.
// Values are rounded to the nearest one. Each colour applies to all four of its pixels, so converting back
// and forth changes nothing. Nothing here needs Windows.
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
    // Takes the shares of red and blue in the brightness. With fullRange, black is 0 and white 255, and
    // otherwise 16 and 235.
    YuvConversion(double redShare, double blueShare, bool fullRange);

    // Both convert the rows from `top` up to `bottom`. Both numbers must be even, except at the end of the
    // picture.
    void ToPixels(const YuvPicture& source, const PixelRows& target, int width, int top, int bottom) const;
    void FromPixels(const PixelRows& source, const YuvPicture& target, int width, int top, int bottom) const;

private:
    // Fixed-point numbers with 13 fractional bits for the conversion to pixels, and 15 for the way back.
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
