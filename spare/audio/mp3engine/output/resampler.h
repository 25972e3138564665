// Changes the sample rate of one channel by linear interpolation. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

class Resampler
{
public:
    // Returns false if the new rate is more than six times lower.
    bool Init(int newFrom, int newTo);
    std::vector<float> operator()(std::span<const float> samples);

private:
    int64_t from = 1, to = 1;
    int64_t position = 0; // of the next sample, in units of 1/`to` sample from the start of the next call
    float last = 0;       // the last sample of the previous call
};
