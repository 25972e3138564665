// Finds the encoded sound in a frame of any layer. Nothing here needs Windows.
#pragma once

#include "audio/mp3/mp3frames.h"

struct FrameContent
{
    FrameContent(Mp3Frame header, std::span<const uint8_t> frame);

    bool isCrcWrong = false;   // always false without a checksum
    size_t dataOffset = 0;     // in bytes, after the header and the side information
    size_t reservoirBytes = 0; // how many bytes of previous frames the sound uses
    size_t soundBits = 0;      // followed by ancillary data
};
