// Keeps effects and callouts on the same part of a clip when its picture is cropped, flipped or rotated, or
// gets another place in the frame. For example, a blurred password must stay blurred.
#pragma once

#include "editor/project/content/projectcontent.h"

// Call it whenever a clip gets another place in the frame, or is cropped, flipped or rotated. Replaces it by
// `changed`. What may hide something on its picture follows: effects, callouts, and still pictures above.
// `shape` is the width of the clip's original picture divided by its height. It isn't needed if only the
// place has changed. Returns the result of KeepPicturesAbove.
bool ChangePicture(ProjectContent& content, const Element& element, const TimelineItem& changed,
                   double shape = 1);

// Call it for each clip in `track` whose picture properties differ from those in `before`. Moves the areas of
// the effects that cover or change the picture at a fixed place. `shape` is the width of the clip's original
// picture divided by its height.
void KeepEffectsOnPicture(Track& track, const Track& before, int clip, double shape);

// Returns the track of the uppermost picture that covers this place of the frame, which is in percent, or
// that of the main film.
int PictureTrackAt(const Sequence& sequence, int64_t ms, FloatPoint place);
// Returns the part of the clip's picture, in percent, that an effect hides on purpose. It is empty for
// effects that only change the look of the picture.
FloatRect PartHiddenBy(const EffectEntry& effect);

// Assigns a callout to the uppermost picture below its centre when it begins. From then on, it follows this
// picture. Call it after the user has put the callout somewhere.
void PutOnPicture(const Sequence& sequence, CalloutItem& callout);
// Returns whether a callout lies on this clip of its picture's track. It may also be beside it.
bool IsOnClip(const Sequence& sequence, int track, const TimelineItem& clip, const CalloutItem& callout);
// Returns the track of this picture, or that of the main film if there is none.
int PictureTrackOf(const Sequence& sequence, const CalloutItem& callout);
// Returns the `pictureTrackId` of callouts on the pictures of this track.
CString PictureTrackIdOf(const Sequence& sequence, int track);
// Swaps two tracks. The callouts stay on their pictures, even if another film becomes the main film.
void SwapTracksWithCallouts(ProjectContent& content, int track, int other);
// Removes a track. If another one becomes the first video track, its films and slides fill the frame, because
// the user can't enlarge them there. The callouts and pictures on them follow. Returns the result of
// KeepPicturesAbove.
bool RemoveTrackWithCallouts(ProjectContent& content, int track);

// Moves callouts together with the clips on which they lie. `before` has the same clips as the content, but
// with their former places in the frame, picture properties and styles. `shape` is needed if one of them was
// cropped or rotated. Captions belong to the frame and stay where they are.
void KeepCalloutsOnClips(ProjectContent& content, const Sequence& before, double shape = 1);

// Call it before KeepCalloutsOnClips. The still pictures above clips of `track` that have changed in the same
// way follow them, too, because they may hide something there. Returns false if the user should check them,
// because a picture also lies on other clips, or is shown for itself, or the clip now shows more than before.
// Like callouts, pictures on locked tracks also follow.
bool KeepPicturesAbove(Sequence& sequence, const Sequence& before, int track, double shape = 1);

// Call it when the frame has got another shape. Still pictures stay on the same part of the clip below them,
// because they may hide it. Slides stay as they were fitted into the new frame.
// `before` is the former sequence. `added` is the index of the clip on the first video track that has changed
// the format, if there is one. Returns false if the user should check whether a picture still hides the same.
bool KeepPicturesOnClips(Sequence& sequence, const Sequence& before, int added = -1);
// Call it when the frame has got another size. Texts, borders and shadows keep their share of it, and
// callouts stay on their clips.
void FollowFrame(ProjectContent& content, const Sequence& before);
