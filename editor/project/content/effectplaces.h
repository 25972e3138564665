// Keeps effects, callouts and captions on the same part of a clip when its picture is cropped, flipped or
// rotated, or gets another place in the frame. For example, a blurred password must stay blurred.
#pragma once

#include "editor/project/content/projectcontent.h"

// Call it when the picture properties of a clip in `track` differ from those in `before`. Takes the effects
// from `before` and moves their areas if the effects cover or change the picture at a fixed place. `shape` is
// the width of the clip's original picture divided by its height.
void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape);

// Assigns a callout to the uppermost picture below its centre when it begins. From then on, it follows this
// picture. Call it after the user has put the callout somewhere.
void PutOnPicture(const Sequence& sequence, CalloutItem& callout);
// Returns the track of this picture, or the first video track if there is none.
int PictureTrackOf(const Sequence& sequence, const CalloutItem& callout);

// Returns the new place of what lies on a clip, if the clip's place in the frame has changed.
FloatRect MovedWithPlace(const FloatRect& rect, const FloatRect& before, const FloatRect& now);

// Moves callouts together with the clips on which they lie, and captions with those of the main film.
// `before` has the same clips as the content, but with their former places in the frame and picture
// properties. `shape` is needed if one of them was cropped or rotated.
void KeepRecordsOnClips(ProjectContent& content, const Sequence& before, double shape = 1);
