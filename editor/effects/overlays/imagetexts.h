// Draws plain texts on a picture.
#pragma once

#include <span>

#include "editor/effects/overlays/textoutline.h"

// The corner is that of the layout's box.
void WriteText(PixelImage& image, FloatPoint corner, const TextLayout& layout, Pixel color);

// Draws large red texts. Each is centred at the top of its rectangle, which is in percent of the image.
void DrawTextsOnImage(PixelImage& image, std::span<const FloatRect> rects, std::span<const CString> texts);
