// Converts the cursors in a ".cse" file, which are PNG files with alpha. The results are empty after a
// failure. `pixelsLeft` is the common limit of all cursors in the file (DecodePicture).
#pragma once

#include "framework/text.h"
#include "recfile/overlays/cursoreffect.h"

CString EncodeCursorPng(const PixelPicture& picture);
PixelPicture DecodeCursorPng(std::string_view bytes, int64_t& pixelsLeft);
