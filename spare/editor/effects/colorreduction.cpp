/*
 * Builds palettes and maps pictures to them, with or without error diffusion. A palette comes from
 * OwnPalette or UsualPalette, and ReduceColors then looks up each pixel with NearestColor. With
 * diffusion, the difference between the wanted and the given colour is carried to pixels that are
 * processed later, so the order from left to right and from top to bottom matters. OrderDots needs
 * no palette and treats each pixel on its own.
 */
#include "spare/editor/effects/colorreduction.h"

#include <array>
#include <utility>

#include "editor/effects/pixels/filters/pixelloops.h"
#include "spare/formats/rgbaoctreequantizer.h"

std::vector<Pixel> OwnPalette(const PixelImage& image, int bits, int colors)
{
    // A request for 256 colours with 4 bits is lowered to 16, and a request for 0 is raised to 1.
    colors = std::clamp(colors, 1, bits <= 4 ? 16 : 256);
    RgbaOctreeQuantizer quantizer(unsigned(colors), colors <= 16 ? 8 : 7);
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel pixel = image.Row(y)[x];
            // Blue comes first here, while Argb below takes red first. Alpha isn't counted.
            quantizer.AddColor({uint8_t(Blue(pixel)), uint8_t(Green(pixel)), uint8_t(Red(pixel))});
        }
    std::vector<Pixel> palette;
    for (const auto& color : quantizer.ColorTable())
        palette.push_back(Argb(255, color.red, color.green, color.blue));
    return palette;
}

std::vector<Pixel> UsualPalette(int bits)
{
    std::vector<Pixel> palette{opaqueBlack, opaqueWhite};
    if (bits == 4) {
        // The light grey, 8 colours with level 128 and 7 with level 255 make 16. The second round
        // starts at 1, because its black would be a duplicate.
        palette = {Argb(255, 192, 192, 192)};
        for (const int level : {128, 255})
            for (int i = level == 128 ? 0 : 1; i < 8; ++i)
                palette.push_back(Argb(255, i & 1 ? level : 0, i & 2 ? level : 0, i & 4 ? level : 0));
    } else if (bits == 8) {
        palette.clear();
        // The index is a number with three digits in base 6, one for each channel. For example,
        // 100 has the digits 2, 4, 4 and gives the colour 102, 204, 204.
        for (int i = 0; i < 216; ++i) palette.push_back(Argb(255, i / 36 * 51, i / 6 % 6 * 51, i % 6 * 51));
    }
    return palette;
}

namespace {

using Error = std::array<int, 3>; // red, green and blue

// The parts of the error that go to the same row and the two below it. The pixel itself is in the middle of
// the first one.
constexpr struct
{
    // The parts of an entry add up to `whole`, so no error is lost inside the image. The entries
    // are in the order of Diffusion, whose value is the index.
    int whole, parts[3][5];
} diffusions[]{
    {},
    {16, {{0, 0, 0, 7, 0}, {0, 3, 5, 1, 0}}},
    {32, {{0, 0, 0, 8, 4}, {2, 4, 8, 4, 2}}},
    {42, {{0, 0, 0, 8, 4}, {2, 4, 8, 4, 2}, {1, 2, 4, 2, 1}}},
};

Pixel Shifted(Pixel pixel, const Error& error, int whole)
{
    // The stored errors are already multiplied by their parts and are divided just once, here. An
    // error of 10 with the part 7 of 16 is stored as 70 and adds 4.
    return Argb(Alpha(pixel), ClampByte(Red(pixel) + error[0] / whole),
                ClampByte(Green(pixel) + error[1] / whole), ClampByte(Blue(pixel) + error[2] / whole));
}

Error Between(Pixel wanted, Pixel given)
{
    return {Red(wanted) - Red(given), Green(wanted) - Green(given), Blue(wanted) - Blue(given)};
}

} // namespace

Pixel NearestColor(const std::vector<Pixel>& palette, Pixel pixel)
{
    // Compares squared distances without alpha. If two colours are equally near, the first one in
    // the palette wins.
    return *std::ranges::min_element(palette, {}, [pixel](Pixel color) {
        const auto [red, green, blue] = Between(pixel, color);
        return red * red + green * green + blue * blue;
    });
}

void ReduceColors(PixelImage& image, const std::vector<Pixel>& palette, Diffusion diffusion)
{
    if (palette.empty()) return;
    if (diffusion == Diffusion::None)
        return MapPixels(image,
                         [&](Pixel pixel) { return WithAlpha(NearestColor(palette, pixel), Alpha(pixel)); });
    const auto& [whole, parts] = diffusions[int(diffusion)];
    // The errors of the current row and the two below, with two additional elements at each end.
    std::array<std::vector<Error>, 3> errors;
    // The middle of the parts has index 2, so pixel x owns element x + 2. The last pixel writes up
    // to element width + 3, and the additional elements spare the loops a check at the edges.
    errors.fill(std::vector<Error>(size_t(image.Width()) + 4));
    for (int y = 0; y < image.Height(); ++y) {
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel wanted = Shifted(image.At(x, y), errors[0][x + 2], whole);
            const Pixel given = NearestColor(palette, wanted);
            image.Row(y)[x] = WithAlpha(given, Alpha(wanted));
            const Error off = Between(wanted, given);
            for (int row = 0; row < 3; ++row)
                for (int i = 0; i < 5; ++i)
                    for (int channel = 0; channel < 3; ++channel)
                        errors[row][x + i][channel] += off[channel] * parts[row][i];
        }
        // The finished row is cleared and moves to the end, where it serves as the row two below
        // the next one.
        std::ranges::fill(errors[0], Error());
        std::ranges::rotate(errors, errors.begin() + 1);
    }
}

void OrderDots(PixelImage& image)
{
    constexpr int pattern[4][4]{{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    FillPixels(image, [&](int x, int y) {
        // The limits range from 7 to 247, so pure black stays black and pure white stays white. A
        // grey of 128 exceeds the limits of the pattern values 0 to 7, which makes 8 of 16 dots
        // white.
        return GrayLevel(image.At(x, y)) > pattern[y % 4][x % 4] * 16 + 7 ? opaqueWhite : opaqueBlack;
    });
}
