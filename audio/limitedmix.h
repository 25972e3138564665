// Adds sounds. Where the sum is too loud for 16 bits, all of them become quieter together for a moment, so
// that the wave is never cut off.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "audio/audioblock.h"

class LimitedMix
{
public:
    // Adds the interleaved samples of all sounds to the sums. `first` is the number of the first sample.
    // Consecutive calls have no gaps.
    using AddSounds = std::function<void(std::span<int32_t> sums, int64_t first)>;

    LimitedMix(const PcmFormat& format, int64_t first, AddSounds addSounds);

    // Returns the next samples, interleaved. The sounds are read up to 40 ms ahead.
    std::vector<int16_t> Take(int64_t count);

private:
    void AddBlock();

    const AddSounds addSounds;
    const size_t channels, blockFrames;
    int64_t read;               // up to this sample
    std::vector<int32_t> block; // the sums before it, whose gain still depends on the following ones
    float gain = 1;             // at the start of the block
    std::vector<int16_t> ready;
};
