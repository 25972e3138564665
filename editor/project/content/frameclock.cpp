/*
 * Turns frame rates into exact fractions and times into time codes.
 */
#include "editor/project/content/frameclock.h"

#include "media/framerate.h"

FrameClock FrameClock::OfRate(double framesPerSecond)
{
    // Zero, negative and NaN rates all become 0.01.
    const AVRational rate = ExactFrameRate(framesPerSecond > 0.01 ? std::min(framesPerSecond, 1000.0) : 0.01);
    return {rate.num, rate.den};
}

CString TimeCode(int64_t ms, double frameRate)
{
    const int seconds = int(ms / 1000);
    // At 25 frames per second, 3723500 ms become 1:2:3;12.
    return Format("%d:%d:%d;%d", seconds / 3600, seconds / 60 % 60, seconds % 60,
                  int(FrameClock::OfRate(frameRate).FrameAt(ms % 1000)));
}
