// Plain texts written into a picture.
#pragma once

#include <span>

#include "editor/effects/overlays/textoutline.h"

// The layout's box has its corner there.
void WriteText(PixelImage& image, FloatPoint corner, const TextLayout& layout, Pixel color);

// Large red texts, each centred at the top of its rectangle, which is in percent of the image.
void DrawTextsOnImage(PixelImage& image, std::span<const FloatRect> rects, std::span<const CString> texts);
