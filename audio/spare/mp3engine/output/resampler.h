// Changes the sample rate of one channel by drawing lines between its samples. Nothing here needs Windows.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

class Resampler
{
public:
    // False for a rate that is more than six times lower.
    bool Init(int newFrom, int newTo);
    std::vector<float> operator()(std::span<const float> samples);

private:
    int64_t from = 1, to = 1;
    int64_t position = 0; // of the next sample, in `to` parts of a sample from the first one of the next call
    float last = 0;       // sample of the call before
};
