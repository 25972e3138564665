// A film whose pictures show two moments, one in the even and one in the odd rows: a grey box moves to the
// right over 24 thin white lines.
#pragma once

#include "common/drawing/images.h"

// Writes one second of it with 720 x 576 pixels. The options set the encoder.
bool WriteCamcorderFilm(const CString& path, const CString& options, bool lowerRowsFirst = false);

// Returns how many pixels at the edges of the box differ from the rows above and below them.
int CombsIn(Gdiplus::Bitmap& picture);
int ThinLinesIn(Gdiplus::Bitmap& picture);
