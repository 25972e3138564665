// Cameras store a photo as the sensor saw it, and note how they were held.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <string_view>

// What sets the picture of a JPEG file upright. Nothing for other files and for damaged notes.
Gdiplus::RotateFlipType StatedTurn(std::string_view file);
