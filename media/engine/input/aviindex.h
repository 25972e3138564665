// Compares what comes from an AVI file with its index: the libraries pass over damaged packets without a
// word.
#pragma once

#include "media/engine/ffmpeg.h"

class AviIndex
{
public:
    // Whether the index names packets of this stream between the last one and this one.
    bool SkippedBefore(const AVStream& stream, const AVPacket& packet);

private:
    int next = 0; // entry
    bool hasBegun = false;
};
