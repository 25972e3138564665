#include "spare/common/opacity.h"

#include <algorithm>

namespace {

struct Pixel
{
    BYTE blue, green, red, alpha;
};

template<class Change>
void ChangePixels(Gdiplus::Bitmap& image, Change change)
{
    const Gdiplus::Rect all(0, 0, image.GetWidth(), image.GetHeight());
    const UINT mode = Gdiplus::ImageLockModeRead | Gdiplus::ImageLockModeWrite;
    Gdiplus::BitmapData data{};
    if (image.LockBits(&all, mode, PixelFormat32bppARGB, &data) != Gdiplus::Ok) return;
    for (int y = 0; y < all.Height; ++y) {
        Pixel* const row = reinterpret_cast<Pixel*>(static_cast<BYTE*>(data.Scan0) + y * data.Stride);
        std::for_each(row, row + all.Width, change);
    }
    image.UnlockBits(&data);
}

} // namespace

void SetImageOpacity(Gdiplus::Bitmap& image, int percent)
{
    const BYTE alpha = BYTE((100 - percent) * 255 / 100);
    ChangePixels(image, [=](Pixel& pixel) {
        if (pixel.alpha >= 254) pixel.alpha = alpha;
    });
}

ImagePtr MakeTranslucentCopy(ImagePtr image, int percent)
{
    if (image && image->GetPixelFormat() != PixelFormat32bppARGB)
        image.reset(image->Clone(0, 0, image->GetWidth(), image->GetHeight(), PixelFormat32bppARGB));
    if (!image || percent <= 0) return image;
    const int share = 100 - std::min(percent, 100);
    ChangePixels(*image, [=](Pixel& pixel) { pixel.alpha = BYTE((pixel.alpha * share + 50) / 100); });
    return image;
}

void AdjustImageBrightness(Gdiplus::Bitmap& image, int amount, int minimum, int maximum)
{
    const auto adjust = [=](BYTE& channel) {
        channel = BYTE(std::min(std::max(channel + amount, minimum), maximum));
    };
    ChangePixels(image, [=](Pixel& pixel) {
        adjust(pixel.red);
        adjust(pixel.green);
        adjust(pixel.blue);
    });
}
