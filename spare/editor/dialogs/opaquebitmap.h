// Converts cursor pictures for drawing with GDI.
#pragma once

#include "common/drawing/images.h"

// Returns a bitmap with 32 bits for each pixel, of which the eight for the transparency are 0. Returns null
// after a failure.
CBitmap ToBitmapWithoutAlpha(Gdiplus::Bitmap& picture);
