// Changes the clips of a sequence. Nothing follows them: call FollowPictures (followers.h) after an edit of
// the user.
#pragma once

#include "editor/project/content/sequence.h"

// These functions are for clips with pictures. They return the index, or -1 without a change if the track
// doesn't accept the item.

// Inserts a new item at the InsertTime of its start. Later ones make room. The first clip sets the format of
// the sequence, unless the user has selected a size.
int AddItem(Sequence& sequence, int track, TimelineItem item);
// Inserts a copy at an index of a track. If its clips keep their times, inserts it at `ms` instead.
int PasteItem(Sequence& sequence, TimelineItem item, int track, int index, std::optional<int64_t> ms = {});
// `toIndex` doesn't count the item itself.
int MoveItem(Sequence& sequence, int fromTrack, int fromIndex, int toTrack, int toIndex,
             std::optional<int64_t> ms = {});
// Later ones close the gap, unless they keep their times. A sound leaves silence.
void RemoveItem(Sequence& sequence, int track, int index);

// Returns the lowest track above this one that has room for a clip and isn't locked. Adds one if necessary,
// or returns -1 if there are too many tracks.
int TrackAbove(Sequence& sequence, int track, int64_t ms, int64_t lengthMs);

// Adds the other pictures of a film, such as those of the camera beside the screen, to the tracks above its
// clip. They are in sync with it. Returns false if there are too many tracks.
bool AddPicturesAbove(Sequence& sequence, int track, int index, std::vector<TimelineItem> pictures);

// Adds a sound at its own start time, so that nothing moves. If it doesn't fit on the preferred track, it
// gets another audio track with enough room, or a new one. Returns the track, or -1 without a change if there
// are too many tracks.
int AddSound(Sequence& sequence, TimelineItem sound, int preferredTrack = -1);

// Returns the format that the project would have if the user had never selected a size.
VideoStreamInfo AutomaticFormat(const Sequence& sequence);
