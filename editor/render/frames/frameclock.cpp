/*
 * Makes a clock from a frame rate, kept as a fraction.
 */
#include "editor/render/frames/frameclock.h"

#include "media/mediaencoder.h"

FrameClock FrameClock::OfRate(double framesPerSecond)
{
    // NaN fails the comparison too and becomes 0.01.
    const AVRational rate = ExactFrameRate(framesPerSecond > 0.01 ? std::min(framesPerSecond, 1000.0) : 0.01);
    return {rate.num, rate.den};
}
