// Writes bitmaps as .bmp files. Each writing function returns whether the whole file was written.
#pragma once

#include <windows.h>

#include "framework/text.h"

// Returns the colour depth for pictures of the screen: 1, 4, 8 or 24 bits per pixel.
int DisplayDibDepth();
// Returns how many bytes the bitmap's rows take at that depth.
size_t GetDibImageSize(HBITMAP bitmap);

// Returns the bytes of a whole .bmp file. After the first 14 bytes they are a device-independent bitmap.
// Returns an empty text for a null bitmap.
CString BitmapToBmp(HBITMAP bitmap, int bitsPerPixel = DisplayDibDepth(), bool topDown = false);
CString IconToBmpBytes(HICON icon); // The icon is drawn on white.

[[nodiscard]] bool SaveBitmapToBmpFile(HBITMAP bitmap, std::string_view path,
                                       int bitsPerPixel = DisplayDibDepth());
// Both append to what the file already holds. A record is a .bmp file that follows its length of 32 bits; the
// length includes itself.
[[nodiscard]] bool AppendBitmapAsBmp(HBITMAP bitmap, std::string_view path);
[[nodiscard]] bool AppendBitmapRecord(std::string_view path, HBITMAP bitmap);
// The pixels begin with the bottom row, and each row is padded to a multiple of 4 bytes.
[[nodiscard]] bool WriteBmpFile(std::string_view path, int width, int height, int bitsPerPixel,
                                std::string_view pixels);
