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

// Moves, rotates and scales the whole frame to the current point and keyframe, on black, and advances to the
// next ones. Does nothing at the end of the path. To move only what is inside a rectangle, pass that part of
// the frame.
void StepMotionState(PixelImage& frame, MotionSteps& steps);
