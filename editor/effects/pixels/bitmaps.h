// Pixel images to and from GDI, GDI+ and files. An empty result says that it did not work.
#pragma once

#include "common/drawing/images.h"
#include "editor/effects/pixels/pixelimage.h"

// A copy, which has alpha only when some pixel is not opaque.
PixelImage FromBitmap(Gdiplus::Bitmap& bitmap);
ImagePtr ToBitmap(const PixelImage& image);

// Copies the pixels to the device context as they are, one for one.
void ShowImage(HDC dc, int x, int y, const PixelImage& image);
