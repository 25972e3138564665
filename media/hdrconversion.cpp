#include "media/hdrconversion.h"

#include <emmintrin.h>

#include <algorithm>
#include <cmath>

namespace {

// The distances between the values of the table, as powers of two. Brightness needs smaller steps.
constexpr int lumaStep = 4, colorStep = 5;
constexpr int lumaCount = (1024 >> lumaStep) + 1, colorCount = (1024 >> colorStep) + 1;

struct Light
{
    double red, green, blue;
    Light operator*(double factor) const { return {red * factor, green * factor, blue * factor}; }
    template<class Function>
    Light Each(Function change) const
    {
        return {change(red), change(green), change(blue)};
    }
};

// Films may contain slightly negative values. These become equally dark negative light. Diffuse white is 1.
// It has 203 cd/m2 in HDR films, whose brightest lights are 4 to 5 times brighter on the screens for which
// most are made.
constexpr double whiteNits = 203, brightestNits = 1000, brightest = brightestNits / whiteNits;

// ITU-R BT.2100: the inverse of the camera's curve, and the gamma of a screen with 1000 cd/m2.
Light LightOfHlg(const Light& signal)
{
    const Light scene = signal.Each([](double value) {
        constexpr double a = 0.17883277, b = 0.28466892, c = 0.55991073;
        return value <= 0.5 ? value * std::abs(value) / 3 : (std::exp((value - c) / a) + b) / 12;
    });
    const double luminance = 0.2627 * scene.red + 0.678 * scene.green + 0.0593 * scene.blue;
    return scene * (std::pow(std::max(luminance, 0.0), 0.2) * brightest);
}

Light LightOfPq(const Light& signal)
{
    return signal.Each([](double value) {
        constexpr double m1 = 0.1593017578125, m2 = 78.84375, c1 = 0.8359375, c2 = 18.8515625, c3 = 18.6875;
        const double power = std::pow(std::min(std::abs(value), 1.0), 1 / m2);
        const double part = std::max(power - c1, 0.0) / (c2 - c3 * power);
        return std::copysign(std::pow(part, 1 / m1) * 10000 / whiteNits, value);
    });
}

// Keeps dark and medium light, and compresses the rest so that the brightest light becomes 1. All three
// colours change by the same factor, which keeps the hue.
Light WithinScreen(const Light& light)
{
    constexpr double knee = 0.5, slope = (brightest - knee) / (1 - knee), bend = 1 / (slope - 1);
    const double strongest = std::max({light.red, light.green, light.blue});
    if (strongest <= knee) return light;
    const double above = (strongest - knee) / (brightest - knee);
    const double target = knee + (1 - knee) * above * (1 + bend) / (above + bend);
    return light * (std::min(target, 1.0) / strongest);
}

Light FromWideColors(const Light& light)
{
    return {1.660491 * light.red - 0.587641 * light.green - 0.07285 * light.blue,
            -0.12455 * light.red + 1.1329 * light.green - 0.00835 * light.blue,
            -0.018151 * light.red - 0.100579 * light.green + 1.11873 * light.blue};
}

// The curve of sRGB.
double ScreenValue(double light)
{
    return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
}
double LightOfScreenValue(double value)
{
    return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
}

Light ForScreen(const Light& signal, const HdrFormat& format)
{
    Light light = format.light == FilmLight::Hlg  ? WithinScreen(LightOfHlg(signal))
                  : format.light == FilmLight::Pq ? WithinScreen(LightOfPq(signal))
                                                  : signal.Each(LightOfScreenValue);
    if (format.wideColors) light = FromWideColors(light);
    return light;
}

// The table stores light on a scale that is nearly logarithmic, like the eye, but has no bend at 0. Colours
// beyond those of a screen have negative light, and interpolating across a bend would be wrong.
constexpr double darkest = 0.02;
constexpr int entryScale = 4096, resultScale = 1024;

int16_t EntryOf(double light)
{
    return int16_t(std::lround(std::asinh(std::clamp(light, -0.5, 1.5) / darkest) * entryScale));
}

// Returns the byte of each interpolated value.
std::vector<uint8_t> ScreenBytes()
{
    std::vector<uint8_t> bytes(EntryOf(1.5) * resultScale / entryScale + 4);
    for (size_t i = 0; i < bytes.size(); ++i) {
        const double light = std::sinh(double(i) / resultScale) * darkest;
        bytes[i] = uint8_t(std::lround(std::min(ScreenValue(light), 1.0) * 255));
    }
    return bytes;
}

int Load(const uint8_t* plane, int index)
{
    return std::min<int>(reinterpret_cast<const uint16_t*>(plane)[index], 1023);
}

} // namespace

HdrConversion::HdrConversion(const HdrFormat& format) : table(size_t(4) * lumaCount * colorCount * colorCount)
{
    const double red = format.redShare, blue = format.blueShare, green = 1 - red - blue;
    const double black = format.fullRange ? 0 : 64, lumaRange = format.fullRange ? 1023 : 876,
                 colorRange = format.fullRange ? 1023 : 896;
    int16_t* entry = table.data();
    for (int i = 0; i < colorCount; ++i)
        for (int j = 0; j < colorCount; ++j)
            for (int k = 0; k < lumaCount; ++k, entry += 4) {
                const double luma = ((k << lumaStep) - black) / lumaRange,
                             blueDifference = ((i << colorStep) - 512) / colorRange,
                             redDifference = ((j << colorStep) - 512) / colorRange;
                const double redSignal = luma + 2 * (1 - red) * redDifference,
                             blueSignal = luma + 2 * (1 - blue) * blueDifference,
                             greenSignal = (luma - red * redSignal - blue * blueSignal) / green;
                // Values that no real film contains would make their neighbours wrong, too.
                const Light signal = Light{redSignal, greenSignal, blueSignal}.Each(
                    [](double value) { return std::clamp(value, -0.1, 1.1); });
                const Light shown = ForScreen(signal, format);
                entry[0] = EntryOf(shown.blue);
                entry[1] = EntryOf(shown.green);
                entry[2] = EntryOf(shown.red);
            }
}

void HdrConversion::ToPixels(const DeepYuvPicture& source, uint8_t* pixels, ptrdiff_t stride, int width,
                             int top, int bottom) const
{
    constexpr int colorOne = 1 << colorStep, lumaOne = 1 << lumaStep;
    constexpr int colorEntries = 4 * lumaCount, weightBits = 14;
    static_assert(entryScale >> (16 - weightBits) == resultScale);
    // The four products below are rounded down, by half a unit each on average.
    const __m128i half = _mm_set1_epi32(lumaOne / 2 + 2 * lumaOne);
    static const std::vector<uint8_t> bytes = ScreenBytes();
    for (int y = top; y < bottom; ++y) {
        const uint8_t *lumas = source.luma + y * source.lumaStride,
                      *blues = source.blueDifference + y / 2 * source.blueStride,
                      *reds = source.redDifference + y / 2 * source.redStride;
        uint8_t* pixel = pixels + y * stride;
        for (int x = 0; x < width; x += 2) {
            const int blue = Load(blues, x / 2), red = Load(reds, x / 2);
            const int16_t* const corner =
                &table[size_t((blue >> colorStep) * colorCount + (red >> colorStep)) * colorEntries];
            const int blueRest = blue % colorOne, redRest = red % colorOne;
            const auto weight = [](int one, int other) {
                return _mm_set1_epi16(int16_t(one * other << (weightBits - 2 * colorStep)));
            };
            const __m128i weights[] = {weight(colorOne - blueRest, colorOne - redRest),
                                       weight(colorOne - blueRest, redRest),
                                       weight(blueRest, colorOne - redRest), weight(blueRest, redRest)};
            for (int i = x; i < std::min(x + 2, width); ++i, pixel += 4) {
                const int luma = Load(lumas, i), lumaRest = luma % lumaOne;
                // Each vector contains the entries for the luma below and above this one.
                const auto part = [&](int corners, const __m128i& share) {
                    const int16_t* entry = corner + corners + size_t(luma >> lumaStep) * 4;
                    return _mm_mulhi_epi16(_mm_loadu_si128(reinterpret_cast<const __m128i*>(entry)), share);
                };
                const __m128i both =
                    _mm_add_epi16(_mm_add_epi16(part(0, weights[0]), part(colorEntries, weights[1])),
                                  _mm_add_epi16(part(colorCount * colorEntries, weights[2]),
                                                part((colorCount + 1) * colorEntries, weights[3])));
                const __m128i lumaWeights = _mm_set1_epi32(lumaRest << 16 | (lumaOne - lumaRest));
                const __m128i sum =
                    _mm_madd_epi16(_mm_unpacklo_epi16(both, _mm_srli_si128(both, 8)), lumaWeights);
                const __m128i values = _mm_srai_epi32(_mm_add_epi32(sum, half), lumaStep);
                const __m128i words = _mm_max_epi16(_mm_packs_epi32(values, values), _mm_setzero_si128());
                pixel[0] = bytes[size_t(_mm_extract_epi16(words, 0))];
                pixel[1] = bytes[size_t(_mm_extract_epi16(words, 1))];
                pixel[2] = bytes[size_t(_mm_extract_epi16(words, 2))];
                pixel[3] = 255;
            }
        }
    }
}
