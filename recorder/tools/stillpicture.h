// Scales and draws a picture of a film to fit its place without distortion.
#pragma once

#include "common/drawing/images.h"

// Both accept null. Scale the picture only once, on the worker thread that has read it, because that is slow.
std::shared_ptr<Gdiplus::Bitmap> ScaleToFit(const ImagePtr& picture, const CRect& place);
void DrawFitted(HDC dc, Gdiplus::Bitmap* picture, const CRect& place);
