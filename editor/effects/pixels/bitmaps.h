// Converts PixelImage to and from GDI, GDI+ and files. The result is empty after a failure.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"

// Returns a copy. It has alpha only if some pixels aren't opaque.
PixelImage FromBitmap(Gdiplus::Bitmap& bitmap);
ImagePtr ToBitmap(const PixelImage& image);

// Copies the pixels to the device context without blending.
void ShowImage(HDC dc, int x, int y, const PixelImage& image);
