/*
 * Recolours images pixel by pixel. Brightness, contrast, inversion and colour balance are first
 * worked out for the 256 levels of a channel and stored in tables, so that the loop over the image
 * just looks them up. Hue and lightness changes go through RgbToHsl and HslToRgb; the latter
 * returns opaque colours, so the callers here put the old alpha back.
 */
#include "editor/effects/pixels/filters/coloreffects.h"

#include "editor/effects/pixels/filters/pixelloops.h"

namespace {

int ClampPercent(int value)
{
    return std::clamp(value, -100, 100);
}

double LightnessOf(Pixel pixel)
{
    const auto [least, most] = std::minmax({Red(pixel), Green(pixel), Blue(pixel)});
    return (most + least) / 2.0 / 255;
}

// Returns how much a shift changes a level.
double ToneCurve(ColourBalanceEffect::ToneRange range, int shift, int level)
{
    if (range == ColourBalanceEffect::Midtones)
        return 0.667 * (1 - (level - 127) / 127.0 * ((level - 127) / 127.0));
    // A rising curve goes from 0.075 at level 0 to about 1.02 at 255, a falling one the other way.
    // The midtone curve above peaks with 0.667 at 127 and is 0 at level 0.
    const bool rising = (range == ColourBalanceEffect::Shadows) == (shift > 0);
    return 1.075 - 1 / ((rising ? level : 255 - level) / 16.0 + 1);
}

} // namespace

Hsl RgbToHsl(Pixel pixel)
{
    const int red = Red(pixel), green = Green(pixel), blue = Blue(pixel);
    const auto [least, most] = std::minmax({red, green, blue});
    // Equal channels have no hue, and their spread of 0 would be a divisor below.
    if (least == most) return {0, LightnessOf(pixel), 0};
    const double spread = most - least;
    const double sixths = red == most     ? (green - blue) / spread
                          : green == most ? (blue - red) / spread + 2
                                          : (red - green) / spread + 4;
    return {sixths / 6 + (sixths < 0), LightnessOf(pixel),
            spread / std::min(most + least, 510 - most - least)};
}

Pixel HslToRgb(const Hsl& color)
{
    const auto [hue, lightness, saturation] = color;
    const double most =
        lightness > 0.5 ? lightness + saturation - lightness * saturation : lightness * (1 + saturation);
    const double least = 2 * lightness - most;
    const auto channel = [most, least](double sixths) {
        sixths += sixths > 6 ? -6 : sixths < 0 ? 6 : 0;
        // The level rises during the first sixth, stays at the most for two, falls during the
        // fourth and stays at the least after it. Hue 0 passes 2, 0 and -2, which gives red.
        return RoundToByte((least + (most - least) * std::clamp(std::min(sixths, 4 - sixths), 0.0, 1.0)) *
                           255);
    };
    return Argb(255, channel(6 * hue + 2), channel(6 * hue), channel(6 * hue - 2));
}

void LookupTableEffect::Apply(PixelImage& image) const
{
    MapPixels(image, *this);
}

LookupTableEffect BrightnessContrastEffect(int brightness, int contrast)
{
    return LightEffect(ClampPercent(brightness), ClampPercent(contrast));
}

LookupTableEffect LightEffect(int brightness, int contrast)
{
    return LookupTableEffect([=](int, int level) {
        // Contrast scales the distance from 128: with brightness 10 and contrast 50, level 200
        // becomes 72 * 1.5 + 138, which is 246.
        return Truncated((level - 128) * ((contrast + 100.0) / 100) + (brightness + 128.0) + 0.5);
    });
}

LookupTableEffect InvertEffect()
{
    return LookupTableEffect([](int, int level) { return 255 - level; });
}

void HueSaturationEffect::Apply(PixelImage& image) const
{
    const int shift = ClampPercent(hue) * 180 / 100 * 255 / 360,
              gain = ClampPercent(saturation) * 255 / 100 + 255;
    double hues[256], saturations[256];
    for (int level = 0; level < 256; ++level) {
        const int shifted = level + shift;
        // Wraps by 255 and not 256, because 0 and 255 stand for the same hue. A hue of 100 shifts
        // by 127, about half the circle.
        hues[level] = (shifted + (shifted < 0 ? 255 : shifted > 255 ? -255 : 0)) / 255.0;
        saturations[level] = ClampByte(gain * level / 255) / 255.0;
    }
    MapPixels(image, [&](Pixel pixel) {
        const Hsl old = RgbToHsl(pixel);
        return WithAlpha(HslToRgb({hues[RoundToByte(old.hue * 255)], old.lightness,
                                   saturations[RoundToByte(old.saturation * 255)]}),
                         Alpha(pixel));
    });
}

void ColourBalanceEffect::Apply(PixelImage& image) const
{
    const int shifts[]{cyanRed, magentaGreen, yellowBlue};
    const LookupTableEffect shifted([&](int channel, int level) {
        return level + Truncated(shifts[channel] * ToneCurve(range, shifts[channel], level));
    });
    if (!preserveLightness) return shifted.Apply(image);
    MapPixels(image, [&](Pixel pixel) {
        Hsl color = RgbToHsl(shifted(pixel));
        // Hue and saturation come from the shifted pixel, but lightness from the old one.
        color.lightness = LightnessOf(pixel);
        return WithAlpha(HslToRgb(color), Alpha(pixel));
    });
}

void CheckerFillEffect::Apply(PixelImage& image) const
{
    const int size = std::max(cellSize, 1);
    const Pixel colors[]{WithAlpha(first, ClampByte(alpha)), WithAlpha(second, ClampByte(alpha))};
    FillPixels(image, [&](int x, int y) {
        return AlphaBlendOver(image.At(x, y), colors[(x / size + y / size) % 2]);
    });
}

void TextureEffect::Apply(PixelImage& image) const
{
    if (!pattern.IsValid()) return;
    FillPixels(image, [&](int x, int y) {
        const Pixel grain = pattern.At(x % pattern.Width(), y % pattern.Height()), pixel = image.At(x, y);
        // A sum of 384 is neutral. At the full amount, white grain darkens by 127 and black grain
        // brightens by 128.
        const int depth = (Red(grain) + Green(grain) + Blue(grain) - 384) * ClampByte(amount) / 765;
        return EachChannel(pixel, [&](auto channel) { return ClampByte(channel(pixel) - depth); });
    });
}
