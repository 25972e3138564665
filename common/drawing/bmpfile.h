// Converts bitmaps to .bmp files, and writes such files.
#pragma once

#include <windows.h>

#include "framework/text.h"

// Returns the colour depth for pictures of the screen: 1, 4, 8 or 24 bits per pixel.
int DisplayDibDepth();

// Returns the bytes of a whole .bmp file. After the first 14 bytes they are a device-independent bitmap.
// Returns an empty text for a null bitmap.
CString BitmapToBmp(HBITMAP bitmap, int bitsPerPixel = DisplayDibDepth(), bool topDown = false);

// The pixels begin with the bottom row, and each row is padded to a multiple of 4 bytes.
[[nodiscard]] bool WriteBmpFile(std::string_view path, int width, int height, int bitsPerPixel,
                                std::string_view pixels);
