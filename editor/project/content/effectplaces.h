// Keeps effects on the same part of a clip when its picture is cropped, flipped or rotated. For example, a
// blurred password must stay blurred.
#pragma once

#include "editor/project/content/track.h"

// Call it when the picture properties of a clip in `track` differ from those in `before`. Takes the effects
// from `before` and moves their areas if the effects cover or change the picture at a fixed place. `shape` is
// the width of the clip's original picture divided by its height.
void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape);
