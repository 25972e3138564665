/*
 * Checks the conversion between pixels and YUV planes with colours at half the resolution. Random
 * pixels are converted to a film, back to pixels and into a second film, so the errors of each
 * direction and of a repeated conversion can be measured against a calculation in floating point.
 * A Film owns the bytes, and Planes only returns pointers into them, so it has to outlive its
 * planes.
 */
#include "media/yuvconversion.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <vector>

namespace {

// A YUV picture of any size. Its planes are stored one after the other.
struct Film
{
    // Odd sizes are rounded up, so the last column and row have a colour too. A picture of 37x23
    // has 851 bytes of brightness and two colour planes of 19x12, together 1307 bytes.
    Film(int width, int height)
        : width(width), height(height), colorWidth((width + 1) / 2),
          bytes(width * height + 2 * colorWidth * ((height + 1) / 2))
    {
    }
    YuvPicture Planes()
    {
        uint8_t* const colors = bytes.data() + width * height;
        return {bytes.data(), colors,     colors + colorWidth * ((height + 1) / 2),
                width,        colorWidth, colorWidth};
    }

    // Members are initialised in the order of their declaration. The size of the bytes depends on
    // colorWidth, which therefore has to stay before them.
    int width, height, colorWidth;
    std::vector<uint8_t> bytes;
};

// Returns pixels in which each square of four has the same colour, because films store only one.
std::vector<uint8_t> RandomPixels(int width, int height)
{
    std::vector<uint8_t> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // All four pixels of a square get the same seed and so the same colour. At a width of
            // 64, the pixels (2, 0) and (3, 1) both lead to seed 2.
            std::minstd_rand random(unsigned(y / 2 * width + x / 2 + 1));
            for (int channel = 0; channel < 3; ++channel) pixels.push_back(uint8_t(random() >> 8));
            pixels.push_back(255);
        }
    return pixels;
}

} // namespace

TEST(YuvConversion, RoundsToTheNearestValueInBothDirections)
{
    // These are the weights of Rec. 709. Green gets the rest, 0.7152.
    constexpr double red = 0.2126, blue = 0.0722;
    for (const bool fullRange : {false, true})
        for (const auto& [width, height] : {std::pair{64, 48}, {37, 23}, {9, 2}, {1, 1}}) {
            SCOPED_TRACE(testing::Message() << width << "x" << height << (fullRange ? " full" : ""));
            const YuvConversion conversion(red, blue, fullRange);
            std::vector<uint8_t> pixels = RandomPixels(width, height), shown(pixels.size());
            Film film(width, height), again(width, height);
            conversion.FromPixels({pixels.data(), width * 4}, film.Planes(), width, 0, height);
            conversion.ToPixels(film.Planes(), {shown.data(), width * 4}, width, 0, height);
            conversion.FromPixels({shown.data(), width * 4}, again.Planes(), width, 0, height);

            // The first number is the largest error of the brightness. The second one adds up
            // errors with their signs, so it reveals rounding that prefers one direction even if
            // each single error is small.
            double worst = 0, lean = 0;
            for (int i = 0; i < width * height; ++i) {
                const uint8_t* const pixel = &pixels[i * 4];
                // Pixels are stored as blue, green, red and alpha.
                const double exact = red * pixel[2] + blue * pixel[0] + (1 - red - blue) * pixel[1];
                // Without the full range, brightness goes from 16 for black to 235 for white.
                worst =
                    std::max(worst, std::abs(film.bytes[i] - (fullRange ? exact : 16 + exact * 219 / 255)));
                for (int channel = 0; channel < 4; ++channel) {
                    EXPECT_NEAR(shown[i * 4 + channel], pixel[channel], 2);
                    lean += shown[i * 4 + channel] - pixel[channel];
                }
            }
            // Rounding to the nearest value is wrong by at most 0.5. The rest leaves room for
            // inexact arithmetic.
            EXPECT_LE(worst, 0.51);
            // In the tiny pictures a few pixels decide the average, so it says nothing about a
            // preferred direction.
            if (width > 30) {
                EXPECT_LE(std::abs(lean) / (width * height), 0.2);
            }
            // A second conversion may move a value by only one step.
            for (size_t i = 0; i < film.bytes.size(); ++i) EXPECT_NEAR(again.bytes[i], film.bytes[i], 1);
        }
}

TEST(YuvConversion, GreyHasNoColour)
{
    const YuvConversion conversion(0.299, 0.114, false);
    for (int grey = 0; grey < 256; ++grey) {
        std::vector<uint8_t> pixels(16, uint8_t(grey)), shown(16);
        Film film(2, 2);
        conversion.FromPixels({pixels.data(), 8}, film.Planes(), 2, 0, 2);
        // A film of 2x2 has four bytes of brightness, followed by one byte for each colour plane.
        // 128 is the neutral value, which means no colour.
        EXPECT_EQ(film.bytes[4], 128);
        EXPECT_EQ(film.bytes[5], 128);
        conversion.ToPixels(film.Planes(), {shown.data(), 8}, 2, 0, 2);
        // The channels must be exactly equal, because even a difference of one would tint the
        // grey. The brightness itself may be off by one.
        EXPECT_EQ(shown[0], shown[1]);
        EXPECT_EQ(shown[0], shown[2]);
        EXPECT_NEAR(shown[0], grey, 1);
    }
}
