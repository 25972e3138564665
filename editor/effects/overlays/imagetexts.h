// Draws plain texts on a picture.
#pragma once

#include "editor/effects/overlays/textoutline.h"

// The corner is that of the layout's box.
void WriteText(PixelImage& image, FloatPoint corner, const TextLayout& layout, Pixel color);
