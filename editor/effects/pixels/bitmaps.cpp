/*
 * Moves pixels between GDI+ bitmaps, PixelImage and a device context. Both conversions lock the
 * whole bitmap, lay a PixelImage over the locked memory and copy pixel by pixel or as a whole, so
 * that the result doesn't depend on the lock. A failed lock gives an empty image or a null
 * pointer.
 */
#include "editor/effects/pixels/bitmaps.h"

PixelImage FromBitmap(Gdiplus::Bitmap& bitmap)
{
    const Gdiplus::Rect whole(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    const Gdiplus::PixelFormat own = bitmap.GetPixelFormat();
    const bool plain = own == PixelFormat32bppRGB; // no conversion is necessary
    Gdiplus::BitmapData data;
    // GDI+ converts other formats to ARGB while locking, so the code below meets only pixels of 32
    // bits.
    if (bitmap.LockBits(&whole, Gdiplus::ImageLockModeRead, plain ? own : PixelFormat32bppARGB, &data) !=
        Gdiplus::Ok)
        return {};
    const auto unlock = [&bitmap](Gdiplus::BitmapData* held) { bitmap.UnlockBits(held); };
    const std::unique_ptr<Gdiplus::BitmapData, decltype(unlock)> held(&data, unlock); // Copy may throw
    const PixelImage locked(data.Scan0, whole.Width, whole.Height, data.Stride, !plain);
    bool hasAlpha = false;
    for (int y = 0; y < locked.Height() && !plain && !hasAlpha; ++y)
        hasAlpha = std::any_of(locked.Row(y), locked.Row(y) + locked.Width(),
                               [](Pixel pixel) { return Alpha(pixel) < 255; });
    return locked.Copy(hasAlpha);
}

ImagePtr ToBitmap(const PixelImage& image)
{
    if (!image.IsValid()) return nullptr;
    const Gdiplus::PixelFormat format = image.HasAlpha() ? PixelFormat32bppARGB : PixelFormat32bppRGB;
    const Gdiplus::Rect whole(0, 0, image.Width(), image.Height());
    auto bitmap = std::make_unique<Gdiplus::Bitmap>(whole.Width, whole.Height, format);
    Gdiplus::BitmapData data;
    if (bitmap->LockBits(&whole, Gdiplus::ImageLockModeWrite, format, &data) != Gdiplus::Ok) return nullptr;
    PixelImage locked(data.Scan0, whole.Width, whole.Height, data.Stride);
    for (int y = 0; y < whole.Height; ++y)
        for (int x = 0; x < whole.Width; ++x) locked.Row(y)[x] = image.At(x, y);
    // GDI+ may have lent a temporary buffer, so the pixels are sure to be in the bitmap only after
    // this call.
    bitmap->UnlockBits(&data);
    return bitmap;
}

void ShowImage(HDC dc, int x, int y, const PixelImage& image)
{
    if (!image.IsValid()) return;
    // GDI needs adjacent rows, which a part of another image doesn't have.
    if (image.Stride() != ptrdiff_t(image.Width() * sizeof(Pixel))) return ShowImage(dc, x, y, image.Copy());
    // The negative height tells GDI that the top row comes first. The fields left out are zero,
    // which means uncompressed pixels.
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), image.Width(), -image.Height(), 1, 32}};
    SetDIBitsToDevice(dc, x, y, image.Width(), image.Height(), 0, 0, 0, image.Height(), image.Row(0), &info,
                      DIB_RGB_COLORS);
}
