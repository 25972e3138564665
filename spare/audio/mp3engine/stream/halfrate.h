// Halves the sample rate of one channel. Nothing here needs Windows.
#pragma once

#include <span>
#include <vector>

class HalfRate
{
public:
    // The number of samples must be even.
    std::vector<float> operator()(std::span<const float> samples);

private:
    std::vector<float> held; // the last samples of the previous call
};
