// Makes pictures translucent or brighter. 0 percent is opaque, and 100 percent is invisible.
#pragma once

#include "common/drawing/images.h"

// Changes only opaque pixels. Values outside 0 to 100 wrap around, because stored effects rely on it: 160
// percent gives an opacity of 103 out of 255.
void SetImageOpacity(Gdiplus::Bitmap& image, int percent);
// Scales the opacity of each pixel, so that translucent pixels become even more transparent.
ImagePtr MakeTranslucentCopy(ImagePtr image, int percent);

// Adds the amount to red, green and blue, and limits the results to the range.
void AdjustImageBrightness(Gdiplus::Bitmap& image, int amount, int minimum = 0, int maximum = 255);
