#include "spare/editor/effects/colorreduction.h"

#include <array>
#include <utility>

#include "editor/effects/pixels/filters/pixelloops.h"
#include "spare/formats/rgbaoctreequantizer.h"

std::vector<Pixel> OwnPalette(const PixelImage& image, int bits, int colors)
{
    colors = std::clamp(colors, 1, bits <= 4 ? 16 : 256);
    RgbaOctreeQuantizer quantizer(unsigned(colors), colors <= 16 ? 8 : 7);
    for (int y = 0; y < image.Height(); ++y)
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel pixel = image.Row(y)[x];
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
        palette = {Argb(255, 192, 192, 192)};
        for (const int level : {128, 255})
            for (int i = level == 128 ? 0 : 1; i < 8; ++i)
                palette.push_back(Argb(255, i & 1 ? level : 0, i & 2 ? level : 0, i & 4 ? level : 0));
    } else if (bits == 8) {
        palette.clear();
        for (int i = 0; i < 216; ++i) palette.push_back(Argb(255, i / 36 * 51, i / 6 % 6 * 51, i % 6 * 51));
    }
    return palette;
}

namespace {

using Error = std::array<int, 3>; // red, green and blue, in sixteenths

Pixel Shifted(Pixel pixel, const Error& error)
{
    return Argb(Alpha(pixel), ClampByte(Red(pixel) + error[0] / 16), ClampByte(Green(pixel) + error[1] / 16),
                ClampByte(Blue(pixel) + error[2] / 16));
}

Error Between(Pixel wanted, Pixel given)
{
    return {Red(wanted) - Red(given), Green(wanted) - Green(given), Blue(wanted) - Blue(given)};
}

} // namespace

Pixel NearestColor(const std::vector<Pixel>& palette, Pixel pixel)
{
    return *std::ranges::min_element(palette, {}, [pixel](Pixel color) {
        const auto [red, green, blue] = Between(pixel, color);
        return red * red + green * green + blue * blue;
    });
}

void ReduceColors(PixelImage& image, const std::vector<Pixel>& palette, bool diffuse)
{
    if (palette.empty()) return;
    if (!diffuse)
        return MapPixels(image,
                         [&](Pixel pixel) { return WithAlpha(NearestColor(palette, pixel), Alpha(pixel)); });
    // The errors of the current row and the one below, with an additional element at each end.
    std::vector<Error> errors(size_t(image.Width()) + 2), below(errors.size());
    for (int y = 0; y < image.Height(); ++y) {
        for (int x = 0; x < image.Width(); ++x) {
            const Pixel wanted = Shifted(image.At(x, y), errors[x + 1]);
            const Pixel given = NearestColor(palette, wanted);
            image.Row(y)[x] = WithAlpha(given, Alpha(wanted));
            const Error off = Between(wanted, given);
            for (int i = 0; i < 3; ++i) {
                errors[x + 2][i] += off[i] * 7;
                below[x][i] += off[i] * 3;
                below[x + 1][i] += off[i] * 5;
                below[x + 2][i] += off[i];
            }
        }
        errors = std::exchange(below, std::vector<Error>(errors.size()));
    }
}

void OrderDots(PixelImage& image)
{
    constexpr int pattern[4][4]{{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
    FillPixels(image, [&](int x, int y) {
        return GrayLevel(image.At(x, y)) > pattern[y % 4][x % 4] * 16 + 7 ? opaqueWhite : opaqueBlack;
    });
}
