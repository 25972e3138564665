// Makes sound faster or slower at the same pitch.
#pragma once

#include <span>
#include <vector>

#include "audio/audioblock.h"
#include "media/engine/ffmpeg.h"

class TempoFilter
{
public:
    static constexpr int Slowest = 50, Fastest = 200; // percent

    TempoFilter(const PcmFormat& format, int percent);

    // Appends what is ready so far; it holds some back until it is told of the end by no samples. False when
    // the libraries cannot do it.
    bool Pass(std::span<const int16_t> samples, std::vector<int16_t>& output);

private:
    const PcmFormat format;
    FilterGraphPtr graph;
    AVFilterContext *source = nullptr, *sink = nullptr;
};
