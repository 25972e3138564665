// A part of the timeline, in milliseconds. The end doesn't belong to it.
#pragma once

#include <algorithm>
#include <cstdint>

struct TimeSpan
{
    int64_t LengthMs() const { return endMs - startMs; }
    bool IsEmpty() const { return startMs >= endMs; }
    TimeSpan CommonWith(TimeSpan other) const
    {
        return {std::max(startMs, other.startMs), std::min(endMs, other.endMs)};
    }
    bool operator==(const TimeSpan&) const = default;

    int64_t startMs = 0, endMs = 0;
};
