// The effect "PictureSequence" with pictures: projects keep its settings, but none of its pictures.
#pragma once

#include <vector>

#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/pixels/pixelimage.h"

struct PictureSequence
{
    // Each call draws one more picture into the place that the settings give in pixels of the frame. After
    // the last one, and for a missing one, nothing is drawn.
    void DrawNext(PixelImage& frame);

    PictureSequenceSettings settings;
    std::vector<SharedImage> pictures;
    size_t next = 0;
};
