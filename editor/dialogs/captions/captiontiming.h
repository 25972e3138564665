// Calculates new times for a series of captions. Nothing here needs Windows.
#pragma once

#include <optional>

#include "editor/project/content/companions.h"

constexpr int64_t LatestCaptionMs = 7 * 24 * 3600 * 1000;

// Converts seconds to milliseconds and limits them. Returns 0 for NaN.
int64_t CaptionMs(double seconds);

struct CaptionTiming
{
    enum Mode
    {
        InOrder,  // each one starts a step later than now or, if it has no start yet, than the one before it;
                  // with `fromMs`, the first one starts a step after that, and each other one a step later
        Increase, // the starts and durations increase by the step
        Decrease
    };

    // Changes the captions. Stops before one that would start before 0, after the end time, or last no time.
    // Skips those without a start unless the mode is InOrder. If that puts captions a step after each other,
    // each one ends when the next one starts, or earlier if it doesn't last so long. Returns the index of the
    // caption that could not be changed, or -1 if the series ended as intended.
    int Apply(std::vector<CaptionItem>& captions) const;

    int first = 0, last = 0;
    int mode = InOrder;
    int64_t stepMs = 0;
    std::optional<int64_t> fromMs;
    int64_t endMs = 0;                          // for Increase; 0: none
    int64_t usualMs = CaptionItem().durationMs; // for those that were shortened at an earlier call
};
