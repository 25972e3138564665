// Pictures that take the place of a recording's cursor.
#pragma once

#include "framework/text.h"
#include "recfile/overlays/cursoreffect.h"

// The paths of those that come with the product, by name.
CStringArray ShippedCursorPictures();
// Of a picture, cursor or icon file, with what is transparent in it. Empty when it cannot be read.
PixelPicture LoadCursorPicture(const CString& path);
