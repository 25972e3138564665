// Loads, draws and converts GDI+ pictures. An ImagePtr is null after a failure.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "common/drawing/cursor.h"
#include "framework/text.h"

using ImagePtr = std::unique_ptr<Gdiplus::Bitmap>;

inline Gdiplus::Rect GdiplusRect(const CRect& rect)
{
    return {int(rect.left), int(rect.top), rect.Width(), rect.Height()};
}

// The file is closed again, so it can be replaced or deleted while the picture is in use.
ImagePtr LoadImageFromFile(std::string_view path);
ImagePtr LoadImageFromBytes(std::span<const std::byte> bytes);
// The type is the name of the resource type, or RT_BITMAP.
ImagePtr LoadImageFromResource(int id, const wchar_t* type = L"PNG");

// Both ignore a null picture. An unscaled picture without transparency (PixelFormat32bppRGB) is drawn on a
// device context many times faster than others.
void DrawImageToDC(HDC dc, Gdiplus::Image* image, int x, int y, int width, int height);
void DrawImageOnGraphics(Gdiplus::Graphics& graphics, Gdiplus::Image* image, int x, int y, int width,
                         int height);

ImagePtr ResizeImage(Gdiplus::Image* image, int width, int height);

// Holds the rows of a bitmap from the top. Each row is padded to a multiple of 4 bytes.
struct BitmapPixels
{
    int width = 0, height = 0, stride = 0;
    std::vector<std::byte> bytes;
};
// Converts to the format. Pass the same object for the next frame, so that its memory is reused.
bool CopyBitmapPixels(Gdiplus::Bitmap& bitmap, Gdiplus::PixelFormat format, BitmapPixels& pixels);
