// Reads any part of an MP3 file in a given format, without additional libraries.
#pragma once

#include <optional>

#include "audio/mp3/systemmp3reader.h"

class SystemMp3Sound
{
public:
    SystemMp3Sound(EmbeddedFile file, int rate, int channels)
        : file(std::move(file)), rate(rate), channels(channels)
    {
    }

    // Returns this many interleaved frames, and fewer only at the end or after a failure.
    std::vector<int16_t> Read(int64_t first, int64_t count);

private:
    bool Reach(int64_t first, int64_t end);

    EmbeddedFile file;
    int rate, channels;
    std::optional<SystemMp3Reader> reader;
    std::vector<int16_t> held; // in the format of the file
    int64_t heldFrom = 0;
};
