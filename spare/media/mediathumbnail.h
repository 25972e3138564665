// Creates thumbnails of media files and recordings.
#pragma once

#include "media/framegrabs.h"

// Returns a picture of 60 x 60 pixels, or null.
ImagePtr MakeMediaThumbnail(const CString& path, int stream, int64_t milliseconds);
