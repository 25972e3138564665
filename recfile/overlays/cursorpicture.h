// A picture that takes the place of a recording's cursor.
#pragma once

#include "framework/text.h"
#include "recfile/overlays/cursoreffect.h"

// Of a picture, cursor or icon file, with what is transparent in it. Empty when it cannot be read.
PixelPicture LoadCursorPicture(const CString& path);
