// Variants of the pixel effects that no frame effect uses, and small helpers.
#pragma once

#include <array>
#include <span>

#include "editor/effects/overlays/textoutline.h"
#include "editor/effects/pixels/filters/coloreffects.h"
#include "editor/effects/pixels/filters/imagefilters.h"

// Repeats the pattern over the image. The amount ranges from 0 to 255. The image can keep its alpha.
void OverlayTexture(PixelImage& image, const PixelImage& pattern, int amount, bool keepAlpha);

// Blurs the image as if it had a transparent surrounding, so its edges fade. The image gets alpha.
void BlurOntoNothing(PixelImage& image, int radius);
// Blurs only the alpha of the image, not its colours.
void BlurAlpha(PixelImage& image, int radius);

// Takes the frequency of each level, and returns the table that makes all levels about equally frequent, with
// this number of levels in the result.
using LevelCounts = std::array<int64_t, 256>;
LookupTableEffect EqualizingTable(const std::array<LevelCounts, 3>& counts, int levels = 256);

// Filters a single channel of a picture, with one byte for each pixel.
void FilterPlane(const SobelEdgeFilter& filter, uint8_t* plane, int width, int height);

// Maps the square around the origin to the circle around the square: the corners stay on the
// circle.
FloatPoint OutToCircle(FloatPoint point);

// Draws large red texts. Each is centred at the top of its rectangle, which is in percent of the image.
void DrawTextsOnImage(PixelImage& image, std::span<const FloatRect> rects, std::span<const CString> texts);

// Moves the points to one ray from the centre of the rectangle, and keeps their distances from the centre.
void PlacePointsAtAngle(const PixelRect& rect, std::span<FloatPoint> points, double radians);
