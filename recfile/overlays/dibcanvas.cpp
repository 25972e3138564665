/*
 * Lets GDI and direct pixel access work on the same memory. `Take` fills a canvas from a GDI+
 * picture through `ReadPixels` and `Premultiply`, and `DrawTo` copies the canvas to another device
 * context. The memory belongs to the bitmap, so a span from `Pixels` must not outlive its canvas.
 */
#include "recfile/overlays/dibcanvas.h"

#include "common/drawing/fitting.h"

static HBITMAP CreateSection(CSize size, void*& bits)
{
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), size.cx, -size.cy, 1, 32, BI_RGB}};
    return CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0);
}

// Windows would destroy a device context that is made without the screen's one at the end of this thread.
DibCanvas::DibCanvas(CSize size)
    : size(size), bitmap(CreateSection(size, bits)), dc(CClientDC(nullptr), bitmap)
{
}

std::span<uint32_t> DibCanvas::Pixels() const
{
    // GDI may hold drawing calls back, and they could otherwise reach the memory after our own
    // access.
    GdiFlush();
    return {static_cast<uint32_t*>(bits), bitmap ? size_t(size.cx) * size.cy : 0};
}

bool DibCanvas::Take(Gdiplus::Bitmap& picture)
{
    if (const CSize own(picture.GetWidth(), picture.GetHeight()); own != size) {
        // The inner call has equal sizes, so it goes no deeper. Clearing first leaves black where
        // the scaled picture doesn't reach.
        DibCanvas whole(own);
        std::ranges::fill(Pixels(), 0);
        return whole.Take(picture) && whole.DrawTo(dc, PlaceInFrame(own, size));
    }
    if (Pixels().empty() || !ReadPixels(picture, Pixels().data())) return false;
    // Multiplied colours are the same as the picture blended on black.
    Premultiply(Pixels());
    return true;
}

bool DibCanvas::DrawTo(HDC target, const CRect& rect) const
{
    const int old = SetStretchBltMode(target, rect.Size() == size ? COLORONCOLOR : HALFTONE);
    const bool drawn = StretchBlt(target, rect.left, rect.top, rect.Width(), rect.Height(), dc, 0, 0, size.cx,
                                  size.cy, SRCCOPY);
    SetStretchBltMode(target, old);
    return drawn;
}

bool ReadPixels(Gdiplus::Bitmap& bitmap, uint32_t* pixels)
{
    const Gdiplus::Rect all(0, 0, bitmap.GetWidth(), bitmap.GetHeight());
    Gdiplus::BitmapData data{UINT(all.Width),      UINT(all.Height), all.Width * 4,
                             PixelFormat32bppARGB, pixels,           0};
    // GDI+ writes straight into the caller's buffer, which must hold width times height pixels
    // without gaps between the rows.
    const UINT mode = Gdiplus::ImageLockModeRead | Gdiplus::ImageLockModeUserInputBuf;
    return bitmap.LockBits(&all, mode, PixelFormat32bppARGB, &data) == Gdiplus::Ok &&
           bitmap.UnlockBits(&data) == Gdiplus::Ok;
}

void Premultiply(std::span<uint32_t> pixels)
{
    for (uint32_t& pixel : pixels) {
        const uint32_t alpha = pixel >> 24;
        if (alpha == 255) continue;
        // Adding 127 rounds to the nearest value: 200 at alpha 128 gives 25727 / 255 = 100. A
        // second run would darken the pixels again.
        const auto part = [&](int shift) { return ((pixel >> shift & 255) * alpha + 127) / 255 << shift; };
        pixel = alpha << 24 | part(16) | part(8) | part(0);
    }
}
