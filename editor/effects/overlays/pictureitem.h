// Draws an item of a video track with its style.
#pragma once

#include "editor/effects/overlays/masklibrary.h"
#include "editor/effects/overlays/motionpresetlibrary.h"
#include "editor/effects/overlays/picturestyle.h"

// Draws the shadow, the picture and the border. The place is the result of ApplyMotion, or {rect} without a
// motion. The transparency of the clip is included in the opacity of the place. The scale is the size of the
// target divided by that of the sequence's frame.
void DrawPictureItem(PixelImage& target, const MovedOverlay& place, const PixelImage& picture,
                     const PictureStyle& style, const MaskLibrary& masks, float scale = 1);
// Returns the rectangle of the picture including its rotation, border and shadow.
PixelRect ReachOfPictureItem(PixelRect rect, const PictureStyle& style, float scale);
