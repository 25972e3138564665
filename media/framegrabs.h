// Single pictures out of media files and recordings. All of them are null when there is none.
#pragma once

#include "media/framereader.h"

// Recordings are read by a module that stands below this one: it names the function that opens them here.
inline std::unique_ptr<FrameReader> (*OpenRecording)(const CString& path) = nullptr;

// Whether the name is that of a recording: ".wqz", ".wqn" or, self-playing, ".exe".
bool IsRecordingName(const CString& path);

// With the reader when there is one, or by opening the file for this picture alone.
ImagePtr GrabFrameAt(const CString& path, FrameReader* reader, int stream, int64_t milliseconds);
