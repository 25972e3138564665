/*
 * Checks the conversion of HDR pictures by going the opposite way first. StoredColor turns a
 * screen colour into the signal of an HLG or PQ film, Shown packs this signal into a small 10-bit
 * picture and converts it, and the tests compare the result with the colour at the start.
 */
#include "media/hdrconversion.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Color = std::array<double, 3>; // red, green and blue

// The weights add up to 1, so a grey has its own value as its luma.
double LumaOf(const Color& color)
{
    return 0.2627 * color[0] + 0.678 * color[1] + 0.0593 * color[2];
}

// Returns the signal with which an HDR film stores a colour of an ordinary screen, whose white has 203 cd/m2.
Color StoredColor(const Color& screen, FilmLight light)
{
    // The curve of the screen is undone first. 255 becomes 1, and values above it are allowed: 400
    // becomes about 2.8, a light of some 570 cd/m2.
    Color linear;
    std::ranges::transform(screen, linear.begin(), [](double value) {
        value /= 255;
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    });
    const auto [red, green, blue] = linear;
    // Each row of the matrix adds up to 1, so greys stay grey in the wider colour space.
    Color wide{0.6274 * red + 0.3293 * green + 0.0433 * blue, 0.0691 * red + 0.9195 * green + 0.0114 * blue,
               0.0164 * red + 0.088 * green + 0.8956 * blue};
    if (light == FilmLight::Pq) {
        for (double& value : wide) {
            // PQ stores absolute light with 10000 cd/m2 as 1, so white enters the curve as 0.0203.
            const double power = std::pow(value * 203 / 10000, 0.1593017578125);
            value = std::pow((0.8359375 + 18.8515625 * power) / (1 + 18.6875 * power), 78.84375);
        }
        return wide;
    }
    for (double& value : wide) value *= 203 / 1000.0;
    // HLG is relative to a screen of 1000 cd/m2 here. White is 0.203, the factor makes it about
    // 0.265, and the curve below gives a signal of 0.75. The lower limit keeps black from
    // producing an infinite factor.
    const double factor = std::pow(std::max(LumaOf(wide), 1e-9), -0.2 / 1.2); // undoes the screen's gamma
    for (double& value : wide) {
        value *= factor;
        value = value <= 1 / 12.0 ? std::sqrt(3 * value)
                                  : 0.17883277 * std::log(12 * value - 0.28466892) + 0.55991073;
    }
    return wide;
}

// Converts a picture of 3x3 pixels with this signal, and returns its last pixel.
Color Shown(const Color& signal, const HdrFormat& format)
{
    // In the limited range, luma goes from 64 to 64 + 876 = 940, and colour differences reach 448
    // to each side of 512. The full range uses all 1023 steps.
    const double luma = LumaOf(signal), black = format.fullRange ? 0 : 64,
                 lumaRange = format.fullRange ? 1023 : 876, colorRange = format.fullRange ? 1023 : 896;
    const auto code = [](double value) { return uint16_t(std::clamp(std::lround(value), 0l, 1023l)); };
    std::array<uint16_t, 9> lumas;
    // Colour has half the resolution, rounded up, so 3x3 pixels need 2x2 values.
    std::array<uint16_t, 4> blues, reds;
    lumas.fill(code(black + luma * lumaRange));
    blues.fill(code(512 + (signal[2] - luma) / 1.8814 * colorRange));
    reds.fill(code(512 + (signal[0] - luma) / 1.4746 * colorRange));
    const auto bytes = [](const auto& plane) { return reinterpret_cast<const uint8_t*>(plane.data()); };
    std::array<uint8_t, 36> pixels{};
    // The line sizes are in bytes: 3 * 2 = 6 for luma, 2 * 2 = 4 for colour and 3 * 4 = 12 for the
    // result.
    HdrConversion(format).ToPixels({bytes(lumas), bytes(blues), bytes(reds), 6, 4, 4}, pixels.data(), 12, 3,
                                   0, 3);
    EXPECT_EQ(255, pixels[35]);
    // The last pixel occupies bytes 32 to 35 in the order blue, green, red, alpha.
    return {double(pixels[34]), double(pixels[33]), double(pixels[32])};
}

} // namespace

TEST(HdrConversion, ShowsTheColoursOfTheScene)
{
    const Color colors[] = {{0, 0, 0},     {40, 40, 40},  {120, 120, 120}, {180, 180, 180}, {170, 40, 30},
                            {30, 150, 60}, {40, 60, 170}, {180, 140, 110}, {20, 120, 150},  {12, 12, 12}};
    for (const FilmLight light : {FilmLight::Hlg, FilmLight::Pq})
        for (const bool fullRange : {false, true})
            for (const Color& color : colors) {
                SCOPED_TRACE(testing::Message() << int(light) << (fullRange ? " full: " : ": ") << color[0]
                                                << ' ' << color[1] << ' ' << color[2]);
                const Color shown =
                    Shown(StoredColor(color, light), {.light = light, .fullRange = fullRange});
                for (int i = 0; i < 3; ++i) EXPECT_NEAR(color[i], shown[i], 10) << i;
            }
}

// Paper is nearly white, and brighter lights still differ from it.
TEST(HdrConversion, LeavesRoomForLights)
{
    for (const FilmLight light : {FilmLight::Hlg, FilmLight::Pq}) {
        const Color paper = Shown(StoredColor({255, 255, 255}, light), {.light = light});
        const Color lamp = Shown(StoredColor({400, 400, 400}, light), {.light = light});
        const Color brightest = Shown({1, 1, 1}, {.light = light});
        EXPECT_GT(paper[1], 215);
        EXPECT_GT(lamp[1], paper[1] + 8);
        EXPECT_GE(brightest[1], 253);
        EXPECT_NEAR(lamp[0], lamp[2], 2);
    }
}

TEST(HdrConversion, KeepsTheGreysOfStandardFilms)
{
    for (const double grey : {0.0, 0.1, 0.5, 1.0}) {
        const Color shown = Shown({grey, grey, grey}, {});
        for (const double value : shown) EXPECT_NEAR(grey * 255, value, 2);
    }
}
