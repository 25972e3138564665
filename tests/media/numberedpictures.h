// Pictures of 160 x 32 pixels that show their number as 10 blocks in the upper half, starting with the lowest
// bit. The lower half is grey.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <vector>

#include "framework/text.h"

// An input for FFmpeg's tool: an endless film of these pictures with 30 frames per second.
extern const CString numberedFilm;

// Returns the rows of a picture with 4 bytes per pixel.
std::vector<BYTE> NumberedPicture(int number);

// Returns -1 if there is no bitmap, and another negative value if it isn't such a picture or is upside down.
int NumberIn(Gdiplus::Bitmap* bitmap);
