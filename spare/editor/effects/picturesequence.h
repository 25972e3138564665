// The effect "PictureSequence" with pictures. Projects store its settings, but not its pictures.
#pragma once

#include <vector>

#include "editor/effects/frames/effectsettings.h"
#include "editor/effects/pixels/pixelimage.h"

struct PictureSequence
{
    // Each call draws the next picture at the place in the settings, which is in pixels of the frame. Draws
    // nothing after the last one, and for a missing one.
    void DrawNext(PixelImage& frame);

    PictureSequenceSettings settings;
    std::vector<SharedImage> pictures;
    size_t next = 0;
};
