// Cameras store a photo as the sensor saw it, and record how the camera was held.
#pragma once

#include <windows.h>
#include <gdiplus.h>

#include <string_view>

// Returns the rotation that sets a JPEG picture upright. Returns RotateNoneFlipNone if none is recorded.
Gdiplus::RotateFlipType StatedTurn(std::string_view file);
