// Loads pictures that callouts and effects refer to by their path.
#pragma once

#include "editor/effects/pixels/pixelimage.h"
#include "framework/text.h"

// Loads a picture file or a data file. Returns null if it can't be read.
SharedImage LoadPicture(const CString& path);
// Does the same with a cache, for use in every frame and on any thread. A picture is loaded again when its
// file has changed.
SharedImage CachedPicture(const CString& path);
