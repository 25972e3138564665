// Packs pictures as JPEG files and back. Their rows have 24 bits per pixel (blue, green, red) and start with
// the top row. Any number of threads may use these functions.
#pragma once

#include <cstddef>
#include <cstdint>

#include "framework/text.h"

// Keeps a quality at which differences are hard to see. Returns an empty text after a failure.
CString PackJpeg(const uint8_t* rows, int width, int height, ptrdiff_t stride);
// Returns false if the data is damaged or the picture has another size.
bool UnpackJpeg(std::string_view jpeg, uint8_t* rows, int width, int height, ptrdiff_t stride);
