// Reads the sound of a file frame by frame, as its decoder delivers it.
#pragma once

#include "media/engine/input/mediainput.h"

struct DecodedSound
{
    AVSampleFormat format = AV_SAMPLE_FMT_NONE;
    int channels = 0, sampleRate = 0, sampleCount = 0; // samples of each channel
    std::vector<uint8_t> samples;                      // in a planar format, one channel after another
};
// Reads the next frame of the stream. Returns 0 or a negative code, which is AVERROR_EOF after the last one.
int ReadDecodedSound(MediaInput& input, int stream, DecodedSound& sound);
