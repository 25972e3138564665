// Look into recordings and self-playing files without reading them.
#pragma once

#include "recfile/recordingformat.h"

// Both append the segments that are not empty. False, with nothing changed, for what is no recording and for
// a protected one.
bool ReadRecordingInfo(const CString& path, RecordingHeader& header, std::vector<AudioStreamInfo>& audio,
                       std::vector<VideoStreamInfo>& video);
// Like ProbeMediaInfo; the format's name is the file's extension.
bool ProbeRecordingInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                        std::vector<VideoStreamInfo>& video);

// In frames or in milliseconds, of a protected recording too. 0 for what is no recording.
double GetRecordingLength(bool inFrames, const CString& path);
int GetRecordingDuration(const CString& path);
