// Interpolates colours between pixels. The four channels are calculated in parallel with SSE instructions.
#pragma once

#include <emmintrin.h>

#include "editor/effects/pixels/pixelimage.h"

using Channels = __m128; // blue, green, red, alpha

inline Channels ChannelsOf(Pixel pixel)
{
    const __m128i zero = _mm_setzero_si128();
    return _mm_cvtepi32_ps(_mm_unpacklo_epi16(_mm_unpacklo_epi8(_mm_cvtsi32_si128(pixel), zero), zero));
}

// Rounds towards zero and limits each channel to a byte.
inline Pixel PixelOf(Channels channels)
{
    const __m128i words = _mm_packs_epi32(_mm_cvttps_epi32(channels), _mm_setzero_si128());
    return _mm_cvtsi128_si32(_mm_packus_epi16(words, words));
}

// Multiplies the colours by the alpha, so that transparent pixels don't affect their neighbours.
inline Channels Weighted(Pixel pixel)
{
    return ChannelsOf(pixel | opaqueBlack) * (Alpha(pixel) / 255.f);
}
inline Pixel Unweighted(Channels weighted)
{
    const int alpha = RoundToByte(weighted[3]);
    return alpha == 0 ? clearWhite : WithAlpha(PixelOf(weighted * (255 / weighted[3]) + 0.5f), alpha);
}

// Integers are the positions of the pixels. The area around the image is transparent.
inline Pixel SampleBilinear(const PixelImage& image, double x, double y)
{
    if (!(x > -1 && x < image.Width() && y > -1 && y < image.Height())) return clearWhite;
    const int left = x < 0 ? -1 : int(x), top = y < 0 ? -1 : int(y);
    const float across = float(x - left), down = float(y - top);
    const bool inside = left >= 0 && top >= 0 && left + 1 < image.Width() && top + 1 < image.Height();
    const auto at = [&](int x, int y) {
        return inside || image.Bounds().Contains(x, y) ? image.At(x, y) : clearWhite;
    };
    const Pixel a = at(left, top), b = at(left + 1, top), c = at(left, top + 1), d = at(left + 1, top + 1);
    const auto mixed = [&](Channels a, Channels b, Channels c, Channels d) {
        const Channels upper = a + (b - a) * across, lower = c + (d - c) * across;
        return upper + (lower - upper) * down;
    };
    if (Alpha(a & b & c & d) == 255)
        return PixelOf(mixed(ChannelsOf(a), ChannelsOf(b), ChannelsOf(c), ChannelsOf(d)) + 0.5f);
    return Unweighted(mixed(Weighted(a), Weighted(b), Weighted(c), Weighted(d)));
}
