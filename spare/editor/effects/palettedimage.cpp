#include "spare/editor/effects/palettedimage.h"

#include "editor/effects/pixels/filters/pixelloops.h"

PalettedImage::PalettedImage(int width, int height)
{
    const PixelImage sameSize(width, height); // checks whether the size is valid
    this->width = sameSize.Width();
    this->height = sameSize.Height();
    indexes.resize(size_t(this->width) * this->height);
    for (int i = 0; i < 256; ++i) palette[i] = Argb(255, i, i, i);
}

PixelImage PalettedImage::ToPixels() const
{
    PixelImage image(width, height);
    FillPixels(image, [this](int x, int y) { return palette[Row(y)[x]] | opaqueBlack; });
    return image;
}

ImagePtr PalettedImage::ToBitmap(int transparentIndex) const
{
    if (indexes.empty()) return nullptr;
    auto bitmap = std::make_unique<Gdiplus::Bitmap>(width, height, PixelFormat8bppIndexed);
    // The structure starts with two numbers, and the colours follow.
    std::vector<Gdiplus::ARGB> colors{Gdiplus::PaletteFlagsHasAlpha, 256};
    for (int i = 0; i < 256; ++i) colors.push_back(WithAlpha(palette[i], i == transparentIndex ? 0 : 255));
    bitmap->SetPalette(reinterpret_cast<Gdiplus::ColorPalette*>(colors.data()));

    const Gdiplus::Rect whole(0, 0, width, height);
    Gdiplus::BitmapData data;
    if (bitmap->LockBits(&whole, Gdiplus::ImageLockModeWrite, PixelFormat8bppIndexed, &data) != Gdiplus::Ok)
        return nullptr;
    for (int y = 0; y < height; ++y)
        std::copy_n(Row(y), width, static_cast<uint8_t*>(data.Scan0) + ptrdiff_t(y) * data.Stride);
    bitmap->UnlockBits(&data);
    return bitmap;
}
