// A picture of a film as the recorder's windows show it: as large as its place allows, in its own shape.
#pragma once

#include "common/drawing/images.h"

// Both take null for no picture. Scaling is slow: it is done once, on the worker that has read the picture.
std::shared_ptr<Gdiplus::Bitmap> ScaleToFit(const ImagePtr& picture, const CRect& place);
void DrawFitted(HDC dc, Gdiplus::Bitmap* picture, const CRect& place);
