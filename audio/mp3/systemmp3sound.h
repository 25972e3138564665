// Any stretch of an MP3 file in a wanted format, without a library beside the program.
#pragma once

#include <optional>

#include "audio/mp3/systemmp3reader.h"

class SystemMp3Sound
{
public:
    SystemMp3Sound(CString path, int rate, int channels)
        : path(std::move(path)), rate(rate), channels(channels)
    {
    }

    // So many samples of each channel, in turn: fewer only at the end and after a failure.
    std::vector<int16_t> Read(int64_t first, int64_t count);

private:
    bool Reach(int64_t first, int64_t end);

    CString path;
    int rate, channels;
    std::optional<SystemMp3Reader> reader;
    std::vector<int16_t> held; // in the file's own format
    int64_t heldFrom = 0;
};
