// Pictures that callouts and effects name by their path.
#pragma once

#include "editor/effects/pixels/pixelimage.h"
#include "framework/text.h"

// A plain picture file or a packed data file; null when it cannot be read.
SharedImage LoadPicture(const CString& path);
// The same for every frame, from any thread: the last few are kept until their file changes.
SharedImage CachedPicture(const CString& path);
