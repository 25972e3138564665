// Sets the places of clips in the frame, so that their pictures aren't distorted.
#pragma once

#include "editor/project/content/sequence.h"

// Returns the place of a clip on this track in percent of the frame, even if none was ever set.
FloatRect PlacementOf(const Sequence& sequence, int track, const TimelineItem& item);

// Places a new clip in the centre of the frame, as large as possible without distortion. On the tracks above
// the first one, it gets only a part of the frame.
void PlaceNewClip(const Sequence& sequence, int track, TimelineItem& item);
// Reduces a clip that fills the frame, because above the first track it would hide the main film.
void ShowMainFilmBeside(TimelineItem& item);
// Call it after the crop of a clip has changed. Adapts its place, so that the new part isn't distorted.
void KeepShapeOfCrop(const Sequence& sequence, int track, TimelineItem& item, const FloatRect& cropBefore);
// Exchanges two tracks. The clips keep their places, although only those of the first track fill the frame by
// default.
void SwapTracks(Sequence& sequence, int track, int other);

// Changes the format without distorting the existing clips.
void ChangeVideoFormat(Sequence& sequence, const VideoStreamInfo& format);
// Sets a size that the user has selected. From then on, the first clip doesn't change it. An unchanged size
// doesn't count as selected.
void ChooseFrameSize(Sequence& sequence, int width, int height);
