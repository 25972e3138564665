// Effects that change the colour of each pixel independently. Values outside their range are limited.
#pragma once

#include <array>

#include "editor/effects/pixels/pixelimage.h"

// Each value ranges from 0 to 1.
struct Hsl
{
    double hue, lightness, saturation;
};
Hsl RgbToHsl(Pixel pixel);
Pixel HslToRgb(const Hsl& color);

// Maps red, green and blue through a table each. The alpha doesn't change.
class LookupTableEffect
{
public:
    // The function returns the new level for a channel (0 red, 1 green, 2 blue) and a level.
    template<class Function>
    explicit LookupTableEffect(const Function& mapValue)
    {
        for (int channel = 0; channel < 3; ++channel)
            for (int level = 0; level < 256; ++level)
                tables[channel][level] = uint8_t(ClampByte(mapValue(channel, level)));
    }

    Pixel operator()(Pixel pixel) const
    {
        return Argb(Alpha(pixel), tables[0][Red(pixel)], tables[1][Green(pixel)], tables[2][Blue(pixel)]);
    }
    void Apply(PixelImage& image) const;

private:
    std::array<std::array<uint8_t, 256>, 3> tables;
};

LookupTableEffect BrightnessContrastEffect(int brightness, int contrast); // each from -100 to 100
LookupTableEffect LightEffect(int brightness, int contrast);              // the same without limits
LookupTableEffect InvertEffect();

struct HueSaturationEffect
{
    void Apply(PixelImage& image) const;

    int hue, saturation; // -100 to 100
};

struct ColourBalanceEffect
{
    enum ToneRange
    {
        Shadows,
        Midtones,
        Highlights
    };
    void Apply(PixelImage& image) const;

    bool preserveLightness;
    ToneRange range;
    int cyanRed, magentaGreen, yellowBlue;
};

// Draws a checkerboard over the image. The first colour is at the top left.
struct CheckerFillEffect
{
    void Apply(PixelImage& image) const;

    Pixel first, second;
    int cellSize, alpha;
};

// Embosses the pattern on the image and repeats it like tiles.
struct TextureEffect
{
    void Apply(PixelImage& image) const;

    const PixelImage& pattern;
    int amount; // 0 to 255
};
