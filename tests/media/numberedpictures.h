// Pictures of 160 x 32 pixels that show their number: 10 blocks in the upper half, the lowest bit left. Below
// them it is grey.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <vector>

#include "framework/text.h"

// An input for FFmpeg's tool that gives 30 of them a second, without an end.
extern const CString numberedFilm;

// The rows of one, 4 bytes a pixel.
std::vector<BYTE> NumberedPicture(int number);

// -1 without a bitmap, another negative value when it is no such picture or stands upside down.
int NumberIn(Gdiplus::Bitmap* bitmap);
