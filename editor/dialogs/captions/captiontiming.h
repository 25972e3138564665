// New times for a run of captions. Nothing here needs Windows.
#pragma once

#include <optional>

#include "editor/project/content/companions.h"

constexpr int64_t LatestCaptionMs = 7 * 24 * 3600 * 1000;

// Seconds as milliseconds, at most that far from 0; what is no number is 0.
int64_t CaptionMs(double seconds);

struct CaptionTiming
{
    enum Mode
    {
        InOrder,  // each starts a step later, or the n-th of the run n steps behind `fromMs`
        Increase, // starts and durations grow by the step
        Decrease
    };

    // The run ends before a caption that would start before 0 or behind the end time, or last no time. One
    // without a start is passed over, unless it gets one from `fromMs`. Returns the index of the caption that
    // could not be changed, or -1 when the run has ended where the user wished.
    int Apply(std::vector<CaptionItem>& captions) const;

    int first = 0, last = 0;
    int mode = InOrder;
    int64_t stepMs = 0;
    std::optional<int64_t> fromMs;
    int64_t endMs = 0; // for Increase; 0 is none
};
