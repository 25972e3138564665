// Look into media files without reading them. All of them add what they find to the lists; when the file
// cannot be read, they change nothing.
#pragma once

#include <vector>

#include "media/mediainfo.h"

void ProbeMediaInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::vector<VideoStreamInfo>& video);
// Only the sound counts: the picture of an MP3 file's cover is no video.
void ProbeAudioInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio);

// Milliseconds; 0 when the file cannot be read.
int64_t GetMediaDuration(const CString& path);
