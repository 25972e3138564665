/*
 * Converts between planar YUV and rows of BGRA, eight pixels at a time with SSE2 and fixed-point
 * weights. The constructor works out all weights and offsets once, and the two conversions only
 * read them. Each conversion goes through a row in steps of eight pixels, then copies the
 * remaining columns into small buffers, runs the same code on them and copies back only the pixels
 * that exist. So neither reads or writes beyond the width of a row.
 */
#include "media/yuvconversion.h"

#include <emmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

// 13 bits leave room for the largest weight. With a blue share of 0.0722 and the limited range,
// blueOfBlue is about 2.11, which gives 17305; with 14 bits it would no longer fit into int16_t.
// The weights for the way back stay below 1, so they can have 15 bits.
constexpr int pixelBits = 13, lumaBits = 15, colorBits = lumaBits + 2; // a colour is the sum of four pixels
constexpr int atOnce = 8;

int16_t Fraction(double value, int bits)
{
    return int16_t(std::lround(value * (1 << bits)));
}

// Returns two weights, which the processor multiplies with pairs of neighbouring values and adds.
__m128i Pair(int16_t first, int16_t second)
{
    // The first weight lands in the lower half of each 32 bits, where it meets the value that
    // comes first in memory. The casts to uint16_t keep the sign of a negative first weight from
    // spilling into the second.
    return _mm_set1_epi32(int32_t(uint16_t(second)) << 16 | uint16_t(first));
}

__m128i Load8(const uint8_t* bytes)
{
    return _mm_loadl_epi64(reinterpret_cast<const __m128i*>(bytes));
}
__m128i Load16(const uint8_t* bytes)
{
    return _mm_loadu_si128(reinterpret_cast<const __m128i*>(bytes));
}
void Store16(uint8_t* bytes, __m128i value)
{
    _mm_storeu_si128(reinterpret_cast<__m128i*>(bytes), value);
}
// Loads four bytes.
int32_t Load4(const uint8_t* bytes)
{
    int32_t value;
    std::memcpy(&value, bytes, 4);
    return value;
}
void Store4(uint8_t* bytes, __m128i value)
{
    const int32_t lowest = _mm_cvtsi128_si32(value);
    std::memcpy(bytes, &lowest, 4);
}

// Returns the weighted sums of blue, green and red for four pixels. Each vector contains two of them.
__m128i WeightedSums(__m128i first, __m128i second, __m128i weights)
{
    // For each pixel, the multiplication leaves two partial sums: blue with green, and red with
    // alpha. The shuffles gather the first parts of all four pixels in one vector and the second
    // parts in another, so that one addition completes them. The casts to float change no bits;
    // they only give access to a shuffle that takes from two vectors.
    const __m128 a = _mm_castsi128_ps(_mm_madd_epi16(first, weights)),
                 b = _mm_castsi128_ps(_mm_madd_epi16(second, weights));
    return _mm_add_epi32(_mm_castps_si128(_mm_shuffle_ps(a, b, 0x88)),
                         _mm_castps_si128(_mm_shuffle_ps(a, b, 0xDD)));
}

// Adds each pixel to its right neighbour.
__m128i AddNeighbours(__m128i first, __m128i second)
{
    // From the pixels 0, 1 and 2, 3 this makes 0 + 1 and 2 + 3, separately for each of the four
    // channels.
    return _mm_add_epi16(_mm_unpacklo_epi64(first, second), _mm_unpackhi_epi64(first, second));
}

struct EightPixels
{
    explicit EightPixels(const uint8_t* pixels)
    {
        const __m128i zero = _mm_setzero_si128(), left = Load16(pixels), right = Load16(pixels + 16);
        pairs[0] = _mm_unpacklo_epi8(left, zero);
        pairs[1] = _mm_unpackhi_epi8(left, zero);
        pairs[2] = _mm_unpacklo_epi8(right, zero);
        pairs[3] = _mm_unpackhi_epi8(right, zero);
    }
    __m128i pairs[4]; // as 16-bit values
};

} // namespace

YuvConversion::YuvConversion(double redShare, double blueShare, bool fullRange)
{
    // In the limited range, brightness spans 219 of the 255 steps and the colour differences span
    // 224.
    const double greenShare = 1 - redShare - blueShare, lumaRange = fullRange ? 1 : 219 / 255.0,
                 colorRange = fullRange ? 1 : 224 / 255.0;
    const double red = 2 * (1 - redShare) / colorRange, blue = 2 * (1 - blueShare) / colorRange;
    const int black = fullRange ? 0 : 16;

    toPixels = {.luma = Fraction(1 / lumaRange, pixelBits),
                .blueOfBlue = Fraction(blue, pixelBits),
                .greenOfBlue = Fraction(-blue * blueShare / greenShare, pixelBits),
                .greenOfRed = Fraction(-red * redShare / greenShare, pixelBits),
                .redOfRed = Fraction(red, pixelBits)};
    // One offset per channel does three things: it rounds by adding a half, removes the black
    // level and makes 128 the neutral colour value. White in the limited range: the luma weight is
    // 9539, so (235 - 16) * 9539 + 4096 = 2093137, and shifted by 13 bits that is 255.
    const int base = (1 << (pixelBits - 1)) - black * toPixels.luma;
    toPixels.blueOffset = base - 128 * toPixels.blueOfBlue;
    toPixels.greenOffset = base - 128 * (toPixels.greenOfBlue + toPixels.greenOfRed);
    toPixels.redOffset = base - 128 * toPixels.redOfRed;

    // Calculates the weight of green from the others, so that rounding doesn't tint white and grey.
    const auto sum = [](double blue, double red, double whole, int offset, int bits) {
        // The three weights add up exactly to the rounded whole. For the colour differences that
        // is 0, so any grey leaves just the offset and gives exactly 128.
        const int16_t first = Fraction(blue, lumaBits), last = Fraction(red, lumaBits);
        return Sum{first, int16_t(std::lround(whole * (1 << lumaBits)) - first - last), last,
                   (offset << bits) + (1 << (bits - 1))};
    };
    luma = sum(blueShare * lumaRange, redShare * lumaRange, lumaRange, black, lumaBits);
    const double half = colorRange / 2;
    // The pixel sums are four times too large, which the two additional bits of colorBits take
    // back in the final shift. The weights themselves still have 15 bits.
    blueDifference = sum(half, -half * redShare / (1 - blueShare), 0, 128, colorBits);
    redDifference = sum(-half * blueShare / (1 - redShare), half, 0, 128, colorBits);
}

void YuvConversion::ToPixels(const YuvPicture& source, const PixelRows& target, int width, int top,
                             int bottom) const
{
    // One multiplication takes two values per pixel, but green depends on three. Its second pair
    // contains the luma again, with weight 0, so that brightness counts once.
    const __m128i zero = _mm_setzero_si128(), opaque = _mm_set1_epi16(255),
                  blueWeights = Pair(toPixels.luma, toPixels.blueOfBlue),
                  greenWeights = Pair(toPixels.luma, toPixels.greenOfBlue),
                  moreGreenWeights = Pair(0, toPixels.greenOfRed),
                  redWeights = Pair(toPixels.luma, toPixels.redOfRed),
                  blueOffset = _mm_set1_epi32(toPixels.blueOffset),
                  greenOffset = _mm_set1_epi32(toPixels.greenOffset),
                  redOffset = _mm_set1_epi32(toPixels.redOffset);
    const auto whole = [](__m128i low, __m128i high) {
        return _mm_packs_epi32(_mm_srai_epi32(low, pixelBits), _mm_srai_epi32(high, pixelBits));
    };
    // Doubles each colour for the two pixels it covers: 10, 20, 30, 40 become 10, 10, 20, 20, 30,
    // 30, 40, 40, as 16-bit values.
    const auto forTwoPixelsEach = [&](int32_t colors) {
        const __m128i four = _mm_cvtsi32_si128(colors);
        return _mm_unpacklo_epi8(_mm_unpacklo_epi8(four, four), zero);
    };
    const auto convert = [&](__m128i lumaBytes, int32_t blues, int32_t reds, uint8_t* pixels) {
        const __m128i luma = _mm_unpacklo_epi8(lumaBytes, zero), blue = forTwoPixelsEach(blues),
                      red = forTwoPixelsEach(reds);
        const __m128i lowBlue = _mm_unpacklo_epi16(luma, blue), highBlue = _mm_unpackhi_epi16(luma, blue),
                      lowRed = _mm_unpacklo_epi16(luma, red), highRed = _mm_unpackhi_epi16(luma, red);
        const auto sum = [](__m128i values, __m128i weights, __m128i offset) {
            return _mm_add_epi32(_mm_madd_epi16(values, weights), offset);
        };
        const __m128i b =
            whole(sum(lowBlue, blueWeights, blueOffset), sum(highBlue, blueWeights, blueOffset));
        const __m128i r = whole(sum(lowRed, redWeights, redOffset), sum(highRed, redWeights, redOffset));
        const __m128i g = whole(sum(lowRed, moreGreenWeights, sum(lowBlue, greenWeights, greenOffset)),
                                sum(highRed, moreGreenWeights, sum(highBlue, greenWeights, greenOffset)));
        // Packing with unsigned saturation limits the results to 0 to 255, which YUV values
        // outside the range of RGB need. The two steps of interleaving then turn the separate
        // channels into blue, green, red, alpha for each pixel.
        const __m128i blueAndRed = _mm_packus_epi16(b, r), greenAndAlpha = _mm_packus_epi16(g, opaque);
        const __m128i first = _mm_unpacklo_epi8(blueAndRed, greenAndAlpha),
                      second = _mm_unpackhi_epi8(blueAndRed, greenAndAlpha);
        Store16(pixels, _mm_unpacklo_epi16(first, second));
        Store16(pixels + 16, _mm_unpackhi_epi16(first, second));
    };

    const int whole8 = width / atOnce * atOnce, rest = width - whole8;
    for (int y = top; y < bottom; ++y) {
        // Two rows of pixels share one row of colours, so rows 4 and 5 both read colour row 2.
        const uint8_t *lumaRow = source.luma + y * source.lumaStride,
                      *blueRow = source.blueDifference + y / 2 * source.blueStride,
                      *redRow = source.redDifference + y / 2 * source.redStride;
        uint8_t* row = target.first + y * target.stride;
        for (int x = 0; x < whole8; x += atOnce)
            convert(Load8(lumaRow + x), Load4(blueRow + x / 2), Load4(redRow + x / 2), row + x * 4);
        if (!rest) continue;
        // With a width of 21, 16 pixels are done and 5 remain. They need (5 + 1) / 2 = 3 colours,
        // because the last one covers a single column. The zeros behind them are converted too,
        // but not copied to the row.
        uint8_t lumas[atOnce]{}, blues[atOnce / 2]{}, reds[atOnce / 2]{}, pixels[atOnce * 4];
        std::copy_n(lumaRow + whole8, rest, lumas);
        std::copy_n(blueRow + whole8 / 2, (rest + 1) / 2, blues);
        std::copy_n(redRow + whole8 / 2, (rest + 1) / 2, reds);
        convert(Load8(lumas), Load4(blues), Load4(reds), pixels);
        std::copy_n(pixels, rest * 4, row + whole8 * 4);
    }
}

// The rows are taken in pairs that produce one row of colours. If a range began at an odd row, two
// ranges would write the same colour row, each from the wrong pairs.
void YuvConversion::FromPixels(const PixelRows& source, const YuvPicture& target, int width, int top,
                               int bottom) const
{
    // The instructions multiply two pixels at once. Their four bytes are blue, green, red and alpha, which
    // counts 0.
    const auto weightsOf = [](const Sum& sum) {
        return _mm_set_epi16(0, sum.red, sum.green, sum.blue, 0, sum.red, sum.green, sum.blue);
    };
    // Both colour differences have the same offset, so one vector serves for both.
    const __m128i lumaWeights = weightsOf(luma), blueWeights = weightsOf(blueDifference),
                  redWeights = weightsOf(redDifference), lumaOffset = _mm_set1_epi32(luma.offset),
                  colorOffset = _mm_set1_epi32(blueDifference.offset);
    const auto putLuma = [&](const EightPixels& row, uint8_t* result) {
        const auto four = [&](__m128i first, __m128i second) {
            return _mm_srai_epi32(_mm_add_epi32(WeightedSums(first, second, lumaWeights), lumaOffset),
                                  lumaBits);
        };
        const __m128i words =
            _mm_packs_epi32(four(row.pairs[0], row.pairs[1]), four(row.pairs[2], row.pairs[3]));
        _mm_storel_epi64(reinterpret_cast<__m128i*>(result), _mm_packus_epi16(words, words));
    };
    const auto convert = [&](const uint8_t* upper, const uint8_t* lower, uint8_t* upperLuma,
                             uint8_t* lowerLuma, uint8_t* blue, uint8_t* red) {
        const EightPixels above(upper), below(lower);
        putLuma(above, upperLuma);
        putLuma(below, lowerLuma);
        __m128i columns[4];
        // A sum of four bytes is at most 1020, so 16 bits are enough for the columns and for the
        // neighbours added afterwards.
        for (int i = 0; i < 4; ++i) columns[i] = _mm_add_epi16(above.pairs[i], below.pairs[i]);
        const __m128i left = AddNeighbours(columns[0], columns[1]),
                      right = AddNeighbours(columns[2], columns[3]);
        const auto four = [&](__m128i weights) {
            return _mm_srai_epi32(_mm_add_epi32(WeightedSums(left, right, weights), colorOffset), colorBits);
        };
        // The blue results come first, so the lowest four bytes are blue and the next four are
        // red.
        const __m128i words = _mm_packs_epi32(four(blueWeights), four(redWeights));
        const __m128i bytes = _mm_packus_epi16(words, words);
        Store4(blue, bytes);
        Store4(red, _mm_srli_si128(bytes, 4));
    };

    const int whole8 = width / atOnce * atOnce, rest = width - whole8;
    for (int y = top; y < bottom; y += 2) {
        const bool isLast = y + 1 == bottom; // the last row of an odd height counts twice
        const uint8_t *upper = source.first + y * source.stride,
                      *lower = isLast ? upper : upper + source.stride;
        uint8_t *upperLuma = target.luma + y * target.lumaStride,
                *lowerLuma = isLast ? upperLuma : upperLuma + target.lumaStride,
                *blue = target.blueDifference + y / 2 * target.blueStride,
                *red = target.redDifference + y / 2 * target.redStride;
        for (int x = 0; x < whole8; x += atOnce)
            convert(upper + x * 4, lower + x * 4, upperLuma + x, lowerLuma + x, blue + x / 2, red + x / 2);
        if (!rest) continue;
        uint8_t pixels[2][atOnce * 4], lumas[2][atOnce], blues[atOnce / 2], reds[atOnce / 2];
        // Repeats the last pixel up to eight. Zeros would not do here, because a colour is the
        // mean of two columns: with 3 remaining pixels, the second colour is made of pixel 2 and
        // its copy, and black would darken it.
        for (int x = 0; x < atOnce; ++x) {
            const int from = (whole8 + std::min(x, rest - 1)) * 4;
            std::copy_n(upper + from, 4, pixels[0] + x * 4);
            std::copy_n(lower + from, 4, pixels[1] + x * 4);
        }
        convert(pixels[0], pixels[1], lumas[0], lumas[1], blues, reds);
        std::copy_n(lumas[0], rest, upperLuma + whole8);
        std::copy_n(lumas[1], rest, lowerLuma + whole8);
        std::copy_n(blues, (rest + 1) / 2, blue + whole8 / 2);
        std::copy_n(reds, (rest + 1) / 2, red + whole8 / 2);
    }
}
