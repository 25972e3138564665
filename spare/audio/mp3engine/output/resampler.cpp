/*
 * Draws straight lines between neighbouring samples and reads them at the new rate. The last
 * sample and the position are kept between calls, so the blocks of a channel join without a gap if
 * they come in order.
 */
#include "spare/audio/mp3engine/output/resampler.h"

bool Resampler::Init(int newFrom, int newTo)
{
    constexpr int64_t mostRatio = 6;
    if (newFrom <= 0 || newTo <= 0 || newFrom > mostRatio * newTo) return false;
    *this = {};
    from = newFrom;
    to = newTo;
    return true;
}

std::vector<float> Resampler::operator()(std::span<const float> samples)
{
    std::vector<float> resampled;
    const int64_t count = std::ssize(samples);
    for (; position < (count - 1) * to; position += from) {
        // From 3 to 2, position 3 gives index 1 and the fraction 1/2. The position is at least
        // -`to`, so adding `to` first avoids dividing a negative number, which would round towards
        // zero.
        const int64_t index = (position + to) / to - 1; // -1 is the last sample of the previous call
        const float before = index < 0 ? last : samples[size_t(index)], after = samples[size_t(index + 1)];
        resampled.push_back(before + (after - before) * float(position - index * to) / float(to));
    }
    position -= count * to;
    if (count) last = samples.back();
    return resampled;
}
