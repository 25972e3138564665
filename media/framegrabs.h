// Reads single pictures from media files and recordings. The functions return null if there is none.
#pragma once

#include "media/framereader.h"

// Recordings are read by recfile/, which this module can't include. So it sets this function at the start.
inline std::unique_ptr<FrameReader> (*OpenRecording)(const CString& path) = nullptr;

// Returns whether the name is that of a recording: ".wqz", ".wqn" or, for a self-playing one, ".exe".
bool IsRecordingName(const CString& path);

// Uses the reader if there is one, and otherwise opens the file for this picture only.
ImagePtr GrabFrameAt(const CString& path, FrameReader* reader, int stream, int64_t milliseconds);
