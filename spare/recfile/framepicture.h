// Saves a frame of a recording as a picture.
#pragma once

#include "framework/text.h"

// Writes a picture of 24 bits with the cursor and the overlays.
[[nodiscard]] bool SaveRecordingFrameBmp(const CString& path, int frame, const CString& bmpFile);
