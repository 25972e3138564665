#include "recorder/tools/stillpicture.h"

#include "common/drawing/fitting.h"

static CRect PlaceOf(Gdiplus::Bitmap& picture, const CRect& place)
{
    return FitInto({int(picture.GetWidth()), int(picture.GetHeight())}, place);
}

std::shared_ptr<Gdiplus::Bitmap> ScaleToFit(const ImagePtr& picture, const CRect& place)
{
    if (!picture) return nullptr;
    const CRect rect = PlaceOf(*picture, place);
    return ResizeImage(picture.get(), rect.Width(), rect.Height());
}

void DrawFitted(HDC dc, Gdiplus::Bitmap* picture, const CRect& place)
{
    if (!picture) return;
    const CRect rect = PlaceOf(*picture, place);
    DrawImageToDC(dc, picture, rect.left, rect.top, rect.Width(), rect.Height());
}
