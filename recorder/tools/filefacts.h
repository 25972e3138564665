// Reads the properties of a recording or film.
#pragma once

#include <optional>
#include <stop_token>
#include <vector>

#include "media/mediainfo.h"

struct FileFacts
{
    int64_t milliseconds = 0;
    // Both are empty if the file can't be read, and for a recording with a password.
    std::vector<VideoStreamInfo> video;
    std::vector<AudioStreamInfo> audio;
};

// Some films must be read to their end to know their duration. The token stops that.
FileFacts ReadFileFacts(const CString& path, std::stop_token stop = {});
// Does the same on another thread, while the windows keep working. Returns nothing if the user cancels.
std::optional<FileFacts> AskForFileFacts(const CString& path);
