// Pictures for callers that draw with plain GDI.
#pragma once

#include "common/drawing/images.h"

// Over the colour where the picture is transparent. Null for none.
inline CBitmap ToBitmapHandle(const ImagePtr& image, const Gdiplus::Color& background)
{
    HBITMAP bitmap = nullptr;
    if (image) image->GetHBITMAP(background, &bitmap);
    return CBitmap(bitmap);
}
