// Calculations with samples. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "audio/audioblock.h"

// Mixes the second sound into the first one, up to the end of the shorter one. Quiet samples are added. If
// the sum could overflow, the louder sample is kept.
void MixSamples(std::span<int16_t> mix, std::span<const int16_t> other);
// Does the same for 8-bit and 16-bit samples in bytes, and nothing for others.
void MixSamples(std::span<uint8_t> mix, std::span<const uint8_t> other, int bits);

// Supports samples of 8 to 32 bits. Values that are too loud are clipped.
void ScaleSamples(std::span<uint8_t> samples, int bits, float gain);

// A part of a sound with 16 bits. `first` is the number of its first frame.
struct SoundRange
{
    PcmFormat format;
    int64_t first = 0;
    std::span<const int16_t> samples;
};
// Converts a sound to another format with the same or a higher rate. Returns the frames `first` to `end` of
// the result, and fewer only if the range ends earlier. It should start a frame before them.
std::vector<int16_t> Converted(const SoundRange& range, int rate, int channels, int64_t first, int64_t end);
