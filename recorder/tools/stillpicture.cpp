/*
 * Fits a picture into a place and keeps its shape. ScaleToFit prepares a small copy with FFmpeg's
 * scaler, and DrawFitted draws a picture at any size. Both get the rectangle from PlaceOf and so
 * agree about the shape.
 */
#include "recorder/tools/stillpicture.h"

#include "common/drawing/fitting.h"
#include "media/engine/libraries.h"
#include "media/frameconversion.h"

static CRect PlaceOf(Gdiplus::Bitmap& picture, const CRect& place)
{
    return FitInto({int(picture.GetWidth()), int(picture.GetHeight())}, place);
}

// GDI+ would take longer than a film shows a picture.
std::shared_ptr<Gdiplus::Bitmap> ScaleToFit(const ImagePtr& picture, const CRect& place)
{
    // Both are kept from one call to the next and shared by all callers.
    static FramePool pool;
    static FrameScaler scaler;
    if (!picture || InitFFmpegLibraries() != 0) return nullptr;
    const CSize size = PlaceOf(*picture, place).Size();
    // Four bytes per pixel with blue first, which is also the layout of PixelFormat32bppRGB in the
    // returned bitmap.
    const std::shared_ptr<AVFrame> scaled = pool.Take(size.cx, size.cy, AV_PIX_FMT_BGR0);
    const Gdiplus::Rect whole(0, 0, int(picture->GetWidth()), int(picture->GetHeight()));
    Gdiplus::BitmapData bits{};
    // LockBits returns 0 for success, so any other value ends the function.
    if (!scaled || picture->LockBits(&whole, Gdiplus::ImageLockModeRead, PixelFormat32bppARGB, &bits))
        return nullptr;
    const int result = ScaleFrameToBuffer(
        {static_cast<const BYTE*>(bits.Scan0), whole.Width, whole.Height, bits.Stride}, scaler, *scaled);
    // Comes before the result is tested, so that the picture is also unlocked after a failure.
    picture->UnlockBits(&bits);
    if (result < 0) return nullptr;
    // The bitmap uses the pixels of the frame, which must exist as long.
    return {new Gdiplus::Bitmap(size.cx, size.cy, scaled->linesize[0], PixelFormat32bppRGB, scaled->data[0]),
            [scaled](Gdiplus::Bitmap* bitmap) { delete bitmap; }};
}

void DrawFitted(HDC dc, Gdiplus::Bitmap* picture, const CRect& place)
{
    if (!picture) return;
    const CRect rect = PlaceOf(*picture, place);
    DrawImageToDC(dc, picture, rect.left, rect.top, rect.Width(), rect.Height());
}
