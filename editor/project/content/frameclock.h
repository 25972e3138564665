// Calculates the times of a project's frames from their numbers, and those of a clip's pictures. They are in
// microseconds. With whole milliseconds, a clip that starts between two of them would repeat and skip
// pictures.
#pragma once

#include <algorithm>
#include <cstdint>

#include "framework/text.h"

struct FrameClock
{
    static FrameClock OfRate(double framesPerSecond);

    int64_t TimeOf(int64_t frame) const { return frame * seconds * 1000000 / frames; }
    int64_t MsOf(int64_t frame) const { return TimeOf(frame) / 1000; }
    // Returns the last frame that starts before the end of this millisecond.
    int64_t FrameAt(int64_t ms) const { return ((ms + 1) * frames - 1) / (seconds * 1000); }
    // The same for a time in microseconds.
    int64_t FrameAtTime(int64_t time) const { return ((time + 1) * frames - 1) / (seconds * 1000000); }
    // Returns the start time of the frame that is visible at this millisecond.
    int64_t TimeAt(int64_t ms) const { return TimeOf(FrameAt(ms)); }
    // Returns the first frame that starts at this time or later.
    int64_t FirstFrom(int64_t ms) const { return ms > 0 ? FrameAt(ms - 1) + 1 : 0; }
    // The length is rounded: a frame that would start in the last millisecond doesn't count.
    int64_t CountIn(int64_t lengthMs) const { return FrameAt(std::max<int64_t>(lengthMs - 2, 0)) + 1; }

    int64_t frames = 25, seconds = 1; // this number of frames in this number of seconds
    bool operator==(const FrameClock&) const = default;
};

// Returns hours, minutes, seconds and frames: "0:1:2;7".
CString TimeCode(int64_t ms, double frameRate);
