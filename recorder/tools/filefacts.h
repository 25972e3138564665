// Reads the properties of a recording or any other film.
#pragma once

#include <vector>

#include "media/mediainfo.h"

struct FileFacts
{
    int64_t milliseconds = 0;
    // Both are empty if the file can't be read, and for a recording with a password.
    std::vector<VideoStreamInfo> video;
    std::vector<AudioStreamInfo> audio;
};

FileFacts ReadFileFacts(const CString& path);
