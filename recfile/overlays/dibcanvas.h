// A bitmap of 32 bits per pixel on which GDI and our own code can draw. The top row comes first.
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
    // Returns an empty span if there wasn't enough memory.
    std::span<uint32_t> Pixels() const;

    // Copies the picture on a black background. If its size differs, it is scaled and keeps its shape.
    bool Take(Gdiplus::Bitmap& picture);
    bool DrawTo(HDC target, const CRect& rect) const;

private:
    CSize size;
    void* bits = nullptr;
    CBitmap bitmap;
    CBitmapDC dc;
};

// Copies a bitmap to this many pixels 0xAARRGGBB.
bool ReadPixels(Gdiplus::Bitmap& bitmap, uint32_t* pixels);
// Returns null if memory is short. `fill` gets the first row and the row distance in bytes.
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
