// Loads pictures that callouts and effects refer to by their path.
#pragma once

#include "editor/effects/pixels/pixelimage.h"
#include "framework/text.h"

// Loads a picture file or a data file. Returns null if it can't be read.
SharedImage LoadPicture(const CString& path);
// The same with a cache, for any thread. Loads a changed file again, and one that could not be read, because
// it may have been locked or not yet on this computer. The result has at most 8 megapixels, because it is
// drawn over a frame and many of them can be in the memory.
SharedImage CachedPicture(const CString& path);
// The same for the frames that are played or produced. Uses KnownFileStamp, and doesn't try again after a
// failure.
SharedImage CachedPictureForFrame(const CString& path);
