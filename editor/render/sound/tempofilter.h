// Changes the speed of sound without changing its pitch.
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

    // Appends the samples that are ready. Some are held back until it is called without samples, which marks
    // the end. Returns false if the libraries don't support it.
    bool Pass(std::span<const int16_t> samples, std::vector<int16_t>& output);

private:
    const PcmFormat format;
    FilterGraphPtr graph;
    AVFilterContext *source = nullptr, *sink = nullptr;
};
