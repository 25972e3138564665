// GDI+ pictures: loading, drawing and converting. An owner that is empty says that it did not work.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <memory>
#include <span>
#include <vector>

#include "framework/text.h"

using ImagePtr = std::unique_ptr<Gdiplus::Bitmap>;

// The file is closed again: it can be replaced or deleted while the picture lives.
ImagePtr LoadImageFromFile(std::string_view path);
ImagePtr LoadImageFromBytes(std::span<const std::byte> bytes);
// The type is the resource's own type name or RT_BITMAP.
ImagePtr LoadImageFromResource(int id, const wchar_t* type = L"PNG");

// Both draw nothing for a picture that is missing.
void DrawImageToDC(HDC dc, Gdiplus::Image* image, int x, int y, int width, int height);
void DrawImageOnGraphics(Gdiplus::Graphics& graphics, Gdiplus::Image* image, int x, int y, int width,
                         int height);
