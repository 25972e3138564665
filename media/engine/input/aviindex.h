// Compares the packets of an AVI file with its index, because the libraries skip damaged packets
// silently.
#pragma once

#include <filesystem>

#include "media/engine/ffmpeg.h"

// Returns whether the file is shorter than its header says, or was never completed.
bool IsCutShortAvi(const std::filesystem::path& path);

class AviIndex
{
public:
    // Returns whether the index has packets of this stream between the previous one and this one.
    bool SkippedBefore(const AVStream& stream, const AVPacket& packet);
    // Returns whether the index has packets after the last one that was read.
    bool SkippedAtEnd(const AVStream& stream) const;

private:
    int next = 0; // index in the entries
    bool hasBegun = false;
    int soundBytes = 0; // of the last packet
};
