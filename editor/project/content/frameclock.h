// The times of a film's frames, each computed from its number. They are microseconds: whole milliseconds
// would make a clip that begins between two of them repeat and skip its pictures.
#pragma once

#include <algorithm>
#include <cstdint>

#include "framework/text.h"

struct FrameClock
{
    static FrameClock OfRate(double framesPerSecond);

    int64_t TimeOf(int64_t frame) const { return frame * seconds * 1000000 / frames; }
    // The last frame that begins before the end of this millisecond.
    int64_t FrameAt(int64_t ms) const { return ((ms + 1) * frames - 1) / (seconds * 1000); }
    // Of the frame that is shown at the millisecond.
    int64_t TimeAt(int64_t ms) const { return TimeOf(FrameAt(ms)); }
    // The first frame that begins then or later.
    int64_t FirstFrom(int64_t ms) const { return FrameAt(ms - 1) + 1; }
    // Lengths are rounded: what begins in the last millisecond is no frame of its own.
    int64_t CountIn(int64_t lengthMs) const { return FrameAt(std::max<int64_t>(lengthMs - 2, 0)) + 1; }

    int64_t frames = 25, seconds = 1; // so many in so many
};

// Hours, minutes, seconds and frames: "0:1:2;7".
CString TimeCode(int64_t ms, double frameRate);
