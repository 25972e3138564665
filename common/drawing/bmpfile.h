// Bitmaps as .bmp files. Each function that writes one says whether the whole file was written.
#pragma once

#include <windows.h>

#include "framework/text.h"

// The colour depth that a file of the screen's pictures has: 1, 4, 8 or 24 bits per pixel.
int DisplayDibDepth();
// The bytes that the bitmap's rows take at that depth.
size_t GetDibImageSize(HBITMAP bitmap);

// The whole file in memory. Behind the first 14 bytes it is a device-independent bitmap. Empty without a
// bitmap.
CString BitmapToBmp(HBITMAP bitmap, int bitsPerPixel = DisplayDibDepth(), bool topDown = false);
CString IconToBmpBytes(HICON icon); // on white

[[nodiscard]] bool SaveBitmapToBmpFile(HBITMAP bitmap, std::string_view path,
                                       int bitsPerPixel = DisplayDibDepth());
// Behind what the file holds already. A record is the .bmp file behind its length of 32 bits, which counts
// itself.
[[nodiscard]] bool AppendBitmapAsBmp(HBITMAP bitmap, std::string_view path);
[[nodiscard]] bool AppendBitmapRecord(std::string_view path, HBITMAP bitmap);
// Pixels as they come from a camera: rows from the bottom, each filled up to whole 4 bytes.
[[nodiscard]] bool WriteBmpFile(std::string_view path, int width, int height, int bitsPerPixel,
                                std::string_view pixels);
