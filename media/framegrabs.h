// Reads single pictures from media files and recordings. The functions return null if there is none.
#pragma once

#include <functional>

#include "media/framereader.h"

// Recordings are read by recfile/, which this module can't include. So it sets this function at the start.
inline std::unique_ptr<FrameReader> (*OpenRecording)(const CString& path) = nullptr;

// Returns whether the name is that of a recording: ".wqz", ".wqn" or, for a self-playing one, ".exe".
bool IsRecordingName(const CString& path);

// Uses the reader if there is one, and otherwise opens the file for this picture only.
ImagePtr GrabFrameAt(const CString& path, FrameReader* reader, int stream, int64_t milliseconds);

// Returns the picture for a thumbnail. Many films begin black, so this asks for later pictures, up to eight
// seconds after the start, until one shows something. If none does, it returns the first one. The function
// returns null after the end.
ImagePtr FirstVisiblePicture(const std::function<ImagePtr(int64_t milliseconds)>& pictureAt);
