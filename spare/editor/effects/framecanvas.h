// An opaque DIB section with the top row first, on which both our code and GDI can draw.
#pragma once

#include <functional>

#include "editor/effects/pixels/pixelimage.h"
#include "framework/handles.h"

class FrameCanvas
{
public:
    // It is black. The image is empty if the size is invalid or there isn't enough memory.
    FrameCanvas(int width, int height);
    FrameCanvas(const FrameCanvas&) = delete;
    ~FrameCanvas();

    HDC Dc() const { return dc; }
    // Call it again after drawing with the device context, because GDI may not have finished.
    PixelImage& Image();

private:
    CBitmap section;
    HDC dc = nullptr;
    PixelImage image;
};

// Applies an effect to a part of a device context.
void ChangeDc(HDC dc, const PixelRect& rect, const std::function<void(PixelImage& image)>& change);
