// GDI+ pictures: loading, drawing and converting. An owner that is empty says that it did not work.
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

// The file is closed again: it can be replaced or deleted while the picture lives.
ImagePtr LoadImageFromFile(std::string_view path);
ImagePtr LoadImageFromBytes(std::span<const std::byte> bytes);
// The type is the resource's own type name or RT_BITMAP.
ImagePtr LoadImageFromResource(int id, const wchar_t* type = L"PNG");

// Both draw nothing for a picture that is missing. One in its own size and without opacity
// (PixelFormat32bppRGB) goes to a device context many times faster than others.
void DrawImageToDC(HDC dc, Gdiplus::Image* image, int x, int y, int width, int height);
void DrawImageOnGraphics(Gdiplus::Graphics& graphics, Gdiplus::Image* image, int x, int y, int width,
                         int height);
// Draws a cursor from its mask and its colours; one without colours has both in the mask.
void DrawBitmapColorKeyed(HDC dc, float x, float y, const CursorImage& cursor);

ImagePtr ResizeImage(Gdiplus::Image* image, int width, int height);
// Turns the picture clockwise in its own frame. What the picture no longer covers becomes black.
void RotateImage(Gdiplus::Bitmap& image, float centerX, float centerY, float degrees);
// The frame grows with the turned picture; the corners are transparent.
ImagePtr RotateImageToFit(ImagePtr image, float degrees);

// Pixels in the order of a bitmap's rows from the top, each row filled up to whole 4 bytes.
struct BitmapPixels
{
    int width = 0, height = 0, stride = 0;
    std::vector<std::byte> bytes;
};
// Converts into the format. Pass the same pixels again for the next frame: their memory is used again.
bool CopyBitmapPixels(Gdiplus::Bitmap& bitmap, Gdiplus::PixelFormat format, BitmapPixels& pixels);
// 0 when they are EQUAL, else what memcmp says. Compares the first width x height x 3 bytes of the pixels as
// they lie in memory: it finds black pictures by a buffer of zeros.
int ImageEqualsBuffer(Gdiplus::Bitmap& bitmap, std::span<const std::byte> buffer);
