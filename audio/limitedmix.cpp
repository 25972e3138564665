#include "audio/limitedmix.h"

#include <algorithm>
#include <cmath>
#include <utility>

// Longer than a period of a deep voice, whose waves would otherwise change their shape.
constexpr int BlocksPerSecond = 50;

// Returns 1 if nothing is too loud.
static float HighestGain(std::span<const int32_t> sums)
{
    int32_t loudest = INT16_MAX;
    for (const int32_t sum : sums) loudest = std::max(loudest, sum < 0 ? ~sum : sum);
    return float(INT16_MAX) / float(loudest);
}

LimitedMix::LimitedMix(const PcmFormat& format, int64_t first, AddSounds addSounds)
    : addSounds(std::move(addSounds)), channels(format.channels),
      blockFrames(std::max(format.sampleRate / BlocksPerSecond, 1)), read(first)
{
}

// The gain changes evenly from one end of the block to the other. Neither end is higher than the blocks on
// both sides allow.
void LimitedMix::AddBlock()
{
    std::vector<int32_t> next(blockFrames * channels);
    addSounds(next, read);
    read += int64_t(blockFrames);
    const float end = std::min(HighestGain(block), HighestGain(next));
    const float step = (end - gain) / float(blockFrames);
    for (size_t i = 0; i < block.size(); ++i) {
        const float now = gain + step * float(i / channels);
        ready.push_back(int16_t(now == 1 ? block[i] : std::lround(float(block[i]) * now)));
    }
    gain = end;
    block = std::move(next);
}

std::vector<int16_t> LimitedMix::Take(int64_t count)
{
    const size_t wanted = size_t(std::max<int64_t>(count, 0)) * channels;
    while (ready.size() < wanted) AddBlock();
    std::vector<int16_t> taken(ready.begin(), ready.begin() + ptrdiff_t(wanted));
    ready.erase(ready.begin(), ready.begin() + ptrdiff_t(wanted));
    return taken;
}
