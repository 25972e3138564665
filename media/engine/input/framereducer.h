// Makes the pictures of huge films smaller as soon as they are decoded (ShrinkingFactor).
#pragma once

#include "media/engine/ffmpeg.h"

class FrameReducer
{
public:
    static bool IsHuge(const AVStream& stream);
    // Replaces a huge picture by a smaller one. Returns 0 or a negative code.
    int Reduce(AVFrame& frame);

private:
    ScalerPtr scaler;
};
