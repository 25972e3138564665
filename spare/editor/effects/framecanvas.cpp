/*
 * Gives GDI and pixel code access to the same memory. ChangeDc copies a rectangle into such a
 * canvas, lets the callback change the pixels, and copies it back.
 */
#include "spare/editor/effects/framecanvas.h"

FrameCanvas::FrameCanvas(int width, int height) : dc(CreateCompatibleDC(nullptr))
{
    if (width <= 0 || height <= 0) return;
    // The negative height puts the top row first, as PixelImage expects here.
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), width, -height, 1, 32}};
    void* bits = nullptr;
    section.Reset(CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0));
    if (!section) return;
    SelectObject(dc, section);
    image = PixelImage(bits, width, height, width * sizeof(Pixel));
}

FrameCanvas::~FrameCanvas()
{
    // The context goes first, because the bitmap is still selected in it and can't be deleted
    // until then. The section is released after this body.
    DeleteDC(dc);
}

PixelImage& FrameCanvas::Image()
{
    GdiFlush();
    return image;
}

void ChangeDc(HDC dc, const PixelRect& rect, const std::function<void(PixelImage& image)>& change)
{
    FrameCanvas canvas(rect.Width(), rect.Height());
    BitBlt(canvas.Dc(), 0, 0, rect.Width(), rect.Height(), dc, rect.left, rect.top, SRCCOPY);
    // If the canvas couldn't be created, the target keeps its content and the callback isn't
    // called.
    if (!canvas.Image().IsValid()) return;
    change(canvas.Image());
    BitBlt(dc, rect.left, rect.top, rect.Width(), rect.Height(), canvas.Dc(), 0, 0, SRCCOPY);
}
