// Keeps everything that lies on a clip on the same part of its picture, because it may hide something there:
// effects, callouts, and still pictures on the tracks above. They move, grow and shrink with it when the clip
// gets another place in the frame, or is cropped, flipped or turned. Where they are also on other clips, they
// are divided in time. Captions belong to the frame and stay where they are.
#pragma once

#include "editor/project/content/projectcontent.h"

// Replaces a clip by `changed`, which has another place or picture, and moves what lies on it. `shape` is the
// width of the clip's original picture divided by its height. It isn't needed if only the place has changed.
void ChangePicture(ProjectContent& content, const Element& element, TimelineItem changed, double shape = 1);
// Returns the part of the clip's picture, in percent, that an effect hides on purpose. It is empty for
// effects that only change the look of the picture.
FloatRect PartHiddenBy(const EffectEntry& effect);

// Swaps two tracks. The callouts stay on their pictures, even if another track becomes the main one.
void SwapTracksWithCallouts(ProjectContent& content, int track, int other);
// Removes a track. If another one becomes the first video track, its clips fill the frame, because the user
// can't enlarge them there. Only pictures beside the centre stay small, like a logo.
void RemoveTrackAndFillFrame(ProjectContent& content, int track);

// Sets a size that the user has selected. From then on, the first clip doesn't change it. An unchanged size
// doesn't count as selected.
void ChooseFrameSize(ProjectContent& content, int width, int height);
// Call it after ChangeVideoFormat, with the same clips as before. Keeps still pictures and callouts on the
// clips below them. Texts, borders and shadows keep their share of the frame.
void FollowFrame(ProjectContent& content, const Sequence& before);
