// Loads pictures that replace the cursor of a recording.
#pragma once

#include "framework/text.h"
#include "recfile/overlays/cursoreffect.h"

// Loads a picture, cursor or icon file with its transparency. Returns an empty picture if it can't be read.
PixelPicture LoadCursorPicture(const CString& path);
