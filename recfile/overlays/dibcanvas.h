// Pixels of 32 bits that both GDI and our own code draw on. The first row is on top.
#pragma once

#include <span>

#include "common/drawing/images.h"
#include "framework/dc.h"

class DibCanvas
{
public:
    explicit DibCanvas(CSize size);

    CSize Size() const { return size; }
    operator HDC() const { return dc; }
    // Empty when there was no memory for them.
    std::span<uint32_t> Pixels() const;

    // Fills it with the picture, laid on black.
    bool Take(Gdiplus::Bitmap& picture);
    bool DrawTo(HDC target, const CRect& rect) const;

private:
    CSize size;
    void* bits = nullptr;
    CBitmap bitmap;
    CBitmapDC dc;
};

// Between a bitmap and as many pixels 0xAARRGGBB.
bool ReadPixels(Gdiplus::Bitmap& bitmap, uint32_t* pixels);
// Null when there is no memory for it. `fill` gets the first row and the bytes from one row to the next.
template<class Fill>
ImagePtr MakeImage(CSize size, Fill fill)
{
    auto image = std::make_unique<Gdiplus::Bitmap>(size.cx, size.cy, PixelFormat32bppARGB);
    const Gdiplus::Rect all(0, 0, size.cx, size.cy);
    Gdiplus::BitmapData data{};
    if (image->LockBits(&all, Gdiplus::ImageLockModeWrite, PixelFormat32bppARGB, &data) != Gdiplus::Ok)
        return nullptr;
    fill(static_cast<uint8_t*>(data.Scan0), data.Stride);
    image->UnlockBits(&data);
    return image;
}

// Multiplies the colours by their opacity.
void Premultiply(std::span<uint32_t> pixels);
