// Effects stay on what they were put on when a clip's picture is cropped, flipped or turned under them: a
// password must not come out from under its blur.
#pragma once

#include "editor/project/content/track.h"

// A clip of `track` has got other picture properties than it has in `before`. Gives the track the effects of
// `before`, and moves the rectangles of those that cover or change the picture in place. `shape` is the width
// of the clip's own picture by its height.
void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape);
