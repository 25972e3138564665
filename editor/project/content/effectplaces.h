// Keeps effects, callouts and captions on the same part of a clip when its picture is cropped, flipped or
// rotated, or gets another place in the frame. For example, a blurred password must stay blurred.
#pragma once

#include "editor/project/content/projectcontent.h"

// Call it when the picture properties of a clip in `track` differ from those in `before`. Takes the effects
// from `before` and moves their areas if the effects cover or change the picture at a fixed place. `shape` is
// the width of the clip's original picture divided by its height.
void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape);

// Returns the new place of what lies on a clip, if the clip's place in the frame has changed.
FloatRect MovedWithPlace(const FloatRect& rect, const FloatRect& before, const FloatRect& now);

// Moves callouts and captions together with the clips of the first video track on which they lie. `before`
// has the same clips as the content, but with their former places in the frame and picture properties.
// `shape` is needed if one of them was cropped or rotated.
void KeepRecordsOnClips(ProjectContent& content, const Sequence& before, double shape = 1);
