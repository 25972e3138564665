// Plays a motion step by step, and ignores its times.
#pragma once

#include "editor/effects/overlays/motionpresetlibrary.h"
#include "editor/effects/pixels/pixelimage.h"

struct MotionSteps
{
    const MotionPreset* preset = nullptr;
    float time = 0;
    size_t key = 0, item = 0, point = 0;
};

// Stretches this area over the whole frame, moves, rotates and scales it to the current point and keyframe,
// on black, and advances to the next ones. Does nothing at the end of the path.
void StepMotionState(PixelImage& frame, const PixelRect& area, MotionSteps& steps);
