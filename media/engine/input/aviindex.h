// Compares the packets of an AVI file with its index, because the libraries skip damaged packets
// silently.
#pragma once

#include "media/engine/ffmpeg.h"

class AviIndex
{
public:
    // Returns whether the index has packets of this stream between the previous one and this one.
    bool SkippedBefore(const AVStream& stream, const AVPacket& packet);

private:
    int next = 0; // index in the entries
    bool hasBegun = false;
};
