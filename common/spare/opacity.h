// Pictures made translucent or brighter. Percents say how much shines through: 0 is opaque.
#pragma once

#include "common/drawing/images.h"

// Changes only pixels that are opaque. Stored effects count on what lies outside 0 to 100: it wraps around,
// so that 160 percent gives the opacity 103 of 255.
void SetImageOpacity(Gdiplus::Bitmap& image, int percent);
// Every pixel keeps its share: one that was half translucent is so still, and shines through by the percents.
ImagePtr MakeTranslucentCopy(ImagePtr image, int percent);

// Adds the amount to red, green and blue and keeps them within the limits.
void AdjustImageBrightness(Gdiplus::Bitmap& image, int amount, int minimum = 0, int maximum = 255);
