// Draws the picture of a video track's item with its style.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"
#include "editor/effects/overlays/picturestyle.h"

// Shadow, picture and border, in the place that ApplyMotion gave; without a motion that is just {rect}. The
// clip's own transparency goes into the place's opacity. The scale is the target's size over that of the
// sequence's frame. The picture stays as it is.
void DrawPictureItem(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                     const PictureStyle& style, const MaskLibrary& masks, float scale = 1);
// The picture's rectangle with what its style adds: quarter turns, border and shadow.
PixelRect ReachOfPictureItem(PixelRect rect, const PictureStyle& style, float scale);
