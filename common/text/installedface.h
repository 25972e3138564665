#pragma once

#include "framework/text.h"

// Returns the full name of the installed font, because files store only 31 bytes of it. That is too short for
// many names in other scripts. If several names begin like this, returns that of the font with the nearest
// weight. Returns the same name if it is complete or no such font is installed.
CString InstalledFace(const CString& face, int weight);

// Also returns true if Windows uses another font for this name on every computer.
bool IsInstalledFace(const CString& face);
