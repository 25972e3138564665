// What frames are composed on: one opaque DIB section, top row first, that our drawing and GDI's both reach.
#pragma once

#include <functional>

#include "editor/effects/pixels/pixelimage.h"
#include "framework/handles.h"

class FrameCanvas
{
public:
    // Black. Its image is empty when the size is not positive or memory is short.
    FrameCanvas(int width, int height);
    FrameCanvas(const FrameCanvas&) = delete;
    ~FrameCanvas();

    HDC Dc() const { return dc; }
    // Ask again after drawing through the device context: GDI may still have had work waiting.
    PixelImage& Image();

private:
    CBitmap section;
    HDC dc = nullptr;
    PixelImage image;
};

// Lets an effect change what a device context shows there.
void ChangeDc(HDC dc, const PixelRect& rect, const std::function<void(PixelImage& image)>& change);
