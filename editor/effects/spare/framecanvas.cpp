/*
 * Wraps the bits of a 32-bit DIB section as an image, whose rows need no padding at this depth.
 */
#include "editor/effects/spare/framecanvas.h"

FrameCanvas::FrameCanvas(int width, int height) : dc(CreateCompatibleDC(nullptr))
{
    if (width <= 0 || height <= 0) return;
    const BITMAPINFO info{{sizeof(BITMAPINFOHEADER), width, -height, 1, 32}};
    void* bits = nullptr;
    section.Reset(CreateDIBSection(nullptr, &info, DIB_RGB_COLORS, &bits, nullptr, 0));
    if (!section) return;
    SelectObject(dc, section);
    image = PixelImage(bits, width, height, width * sizeof(Pixel));
}

FrameCanvas::~FrameCanvas()
{
    // Runs before the members are destroyed, so the context goes before the bitmap selected into
    // it.
    DeleteDC(dc);
}

PixelImage& FrameCanvas::Image()
{
    GdiFlush();
    return image;
}
