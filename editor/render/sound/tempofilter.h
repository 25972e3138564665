// Changes the speed of sound without changing its pitch.
//
// The output consists of overlapping fragments of the source. Each starts near the place that the speed
// requires, where it continues the previous one best. So everything is heard at most a few hundredths of a
// second before or after its time.
#pragma once

#include <span>
#include <vector>

#include "audio/audioblock.h"

class TempoFilter
{
public:
    static constexpr int Slowest = 50, Fastest = 200; // percent

    TempoFilter(const PcmFormat& format, int percent);

    // Appends the samples that are ready. Some are held back until it is called without samples, which marks
    // the end.
    void Pass(std::span<const int16_t> samples, std::vector<int16_t>& output);

private:
    const int16_t* SampleAt(int64_t position) const { return &source[size_t(position - first) * channels]; }
    double Likeness(int64_t position, int step) const;
    int64_t FindContinuation(int64_t wanted) const;
    void AddFragment(int64_t start, std::vector<int16_t>& output);

    const int channels, percent;
    const int64_t step;   // the length of the overlap, and the distance between fragments in the output
    const int64_t radius; // how far a fragment may be from its place

    // All positions count from the start of the source, with one sample per channel.
    std::vector<int16_t> source; // what is still needed
    int64_t first;               // the position of its first sample
    int64_t received = 0, written = 0;
    int64_t next = 0; // where the previous fragment would continue
};
