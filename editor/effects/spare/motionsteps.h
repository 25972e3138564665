// Plays a motion from point to point and from key to key, without regard to their times.
#pragma once

#include "editor/effects/overlays/motionpresetlibrary.h"
#include "editor/effects/pixels/pixelimage.h"

struct MotionSteps
{
    const MotionPreset* preset = nullptr;
    float time = 0;
    size_t key = 0, item = 0, point = 0;
};

// Moves, turns and stretches the whole frame by the point and key at hand; black is behind it. The steps then
// go on to the next ones. At the end of the path nothing happens any more.
void StepMotionState(PixelImage& frame, MotionSteps& steps);
