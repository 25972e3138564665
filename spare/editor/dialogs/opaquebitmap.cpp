#include "spare/editor/dialogs/opaquebitmap.h"

#include <cstdint>
#include <vector>

CBitmap ToBitmapWithoutAlpha(Gdiplus::Bitmap& picture)
{
    const int width = int(picture.GetWidth()), height = int(picture.GetHeight());
    std::vector<uint32_t> pixels(size_t(width) * height);
    const Gdiplus::Rect whole(0, 0, width, height);
    Gdiplus::BitmapData data{UINT(width), UINT(height), width * 4, PixelFormat32bppARGB, pixels.data(), 0};
    if (picture.LockBits(&whole, Gdiplus::ImageLockModeRead | Gdiplus::ImageLockModeUserInputBuf,
                         PixelFormat32bppARGB, &data) != Gdiplus::Ok)
        return {};
    picture.UnlockBits(&data);
    for (uint32_t& pixel : pixels) pixel &= 0xFFFFFF;
    const BITMAP bitmap{0, width, height, width * 4, 1, 32, pixels.data()};
    return CBitmap(CreateBitmapIndirect(&bitmap));
}
