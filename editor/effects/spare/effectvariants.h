// Ways of the pixel effects that no frame effect takes, and small helpers beside them.
#pragma once

#include <array>

#include "editor/effects/pixels/filters/coloreffects.h"

// Lays the pattern over the image, tile by tile; the amount runs from 0 to 255. The image can keep its alpha.
void OverlayTexture(PixelImage& image, const PixelImage& pattern, int amount, bool keepAlpha);

// Blurs as if the image lay on nothing: its edge fades. The image gets alpha.
void BlurOntoNothing(PixelImage& image, int radius);
// Blurs only how opaque the image is. Its colours stay.
void BlurAlpha(PixelImage& image, int radius);

// For how often each level occurs: the table that makes all levels equally frequent, with so many of them in
// the result.
using LevelCounts = std::array<int64_t, 256>;
LookupTableEffect EqualizingTable(const std::array<LevelCounts, 3>& counts, int levels = 256);

// Sends the corners of a square around the origin, and all between, out to where a circle around the square
// has them.
FloatPoint OutToCircle(FloatPoint point);
