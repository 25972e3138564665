// Changes the speed of sound without changing its pitch.
//
// The output consists of overlapping fragments of the source. Each starts near the place that the speed
// requires, where it continues the previous one best. The start of a sudden sound, such as a click, is played
// exactly once and exactly at its time.
#pragma once

#include <array>
#include <deque>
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
    int64_t PlaceOf(int64_t position) const { return position * 100 / percent; }
    int64_t WantedStart() const { return (written + step) * percent / 100 - step; }
    void FindOnsets();
    int64_t ChooseStart();
    int64_t FindContinuation(int64_t from, int64_t to) const;
    double Likeness(int64_t position, int distance) const;
    void AddFragment(int64_t start, std::vector<int16_t>& output);

    const int channels, percent;
    const int64_t millisecond; // in samples, like all lengths and positions, with one sample per channel
    const int64_t step;        // the length of an overlap, and the distance between fragments in the output
    const int64_t radius;      // how far a fragment may start from its wanted place

    // Positions in the source and places in the output count from the start of the sound.
    std::vector<int16_t> source; // what is still needed, with silence around the sound
    int64_t first;               // the position of its first sample
    int64_t received = 0;
    int64_t written; // where the next fragment starts in the output, which is cut off before 0
    int64_t next;    // where the previous fragment would continue in the source

    std::deque<int64_t> onsets;   // the starts of sudden sounds that follow `next`
    int64_t playedOnset = 0;      // the last one whose place was reached
    int64_t searched = 0;         // up to this position
    std::array<int, 25> levels{}; // of the milliseconds before it
};
