// Read the properties of media files. They append to the lists, and change nothing if the file can't be read.
// If a film doesn't contain its duration, it is read to its end, which may take minutes. The token stops
// that, and the file then counts as unreadable.
#pragma once

#include <stop_token>
#include <vector>

#include "media/mediainfo.h"

void ProbeMediaInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::vector<VideoStreamInfo>& video, std::stop_token stop = {});
// Ignores pictures, because the cover of an MP3 file is no video.
void ProbeAudioInfo(const CString& path, MediaInfo& info, std::vector<AudioStreamInfo>& audio,
                    std::stop_token stop = {});

// Returns milliseconds, or 0 if the file can't be read.
int64_t GetMediaDuration(const CString& path);
// Returns the comment that is stored in the file, or an empty text.
CString GetMediaComment(const CString& path);
