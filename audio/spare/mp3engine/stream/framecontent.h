// Where a frame of any layer keeps its sound. Nothing here needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

struct FrameContent
{
    FrameContent(Mp3Frame header, std::span<const uint8_t> frame);

    bool isCrcWrong = false;   // always false for a frame without a checksum
    size_t dataOffset = 0;     // in bytes, behind the header and the side information
    size_t reservoirBytes = 0; // so many bytes before that, in the data of earlier frames, the sound begins
    size_t soundBits = 0;      // what follows is ancillary data
};
