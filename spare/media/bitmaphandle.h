// Converts pictures for callers that use plain GDI.
#pragma once

#include "common/drawing/images.h"

// Fills transparent areas with the colour. Returns null if there is no picture.
inline CBitmap ToBitmapHandle(const ImagePtr& image, const Gdiplus::Color& background)
{
    HBITMAP bitmap = nullptr;
    if (image) image->GetHBITMAP(background, &bitmap);
    return CBitmap(bitmap);
}
