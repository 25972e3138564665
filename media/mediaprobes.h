// Look into media files without reading them. All of them add what they find to the lists; when the file
// cannot be read, they change nothing. A film that does not tell its length is read to its end, which may
// take minutes: the token stops that, and then the file counts as one that cannot be read.
#pragma once

#include <stop_token>
#include <vector>

#include "media/mediainfo.h"

void ProbeMediaInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::vector<VideoStreamInfo>& video, std::stop_token stop = {});
// Only the sound counts: the picture of an MP3 file's cover is no video.
void ProbeAudioInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::stop_token stop = {});

// Milliseconds; 0 when the file cannot be read.
int64_t GetMediaDuration(const CString& path);
