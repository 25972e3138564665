// The cursors of the ".cse" file are PNG files with their opacity. Both give something empty on a failure.
#pragma once

#include "framework/text.h"
#include "recfile/overlays/cursoreffect.h"

CString EncodeCursorPng(const PixelPicture& picture);
PixelPicture DecodeCursorPng(std::string_view bytes);
