// Read the properties of recordings and self-playing files.
#pragma once

#include "recfile/recordingformat.h"

// Both append the segments that aren't empty. They return false and change nothing if the file isn't a
// recording, or if it is protected.
bool ReadRecordingInfo(const CString& path, RecordingHeader& header, std::vector<AudioStreamInfo>& audio,
                       std::vector<VideoStreamInfo>& video);
// Works like ProbeMediaInfo. The format name is the extension of the file.
bool ProbeRecordingInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                        std::vector<VideoStreamInfo>& video);

// Returns frames or milliseconds, and 0 if the file isn't a recording. Also works for a protected recording
// unless all of it is encrypted.
double GetRecordingLength(bool inFrames, const CString& path);
int GetRecordingDuration(const CString& path);
