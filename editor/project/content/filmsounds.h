// The picture and the sound of a film are clips on two tracks. They are in sync if both play the same part of
// the file at the same time.
#pragma once

#include "editor/project/content/clipshifts.h"

// Returns whether at least some of its pictures are visible while it plays.
bool IsInSync(const Sequence& sequence, const TimelineItem& sound);
// Returns whether some of its pictures are on the timeline, but at other times.
bool IsOutOfSync(const Sequence& sequence, const TimelineItem& sound);

// Returns the sounds that play while the film, or a part of it, is visible. Their times are relative to its
// start.
std::vector<TimelineItem> SoundsOf(const Sequence& sequence, const TimelineItem& film);

// Moves or removes the sounds that were in sync with the clips, and adds the sounds `brought` at `broughtMs`,
// which is the start of their clip. A sound that doesn't fit on its track moves to another one. Locked tracks
// don't change. Returns false if there was no track for a sound.
bool TakeSoundsAlong(Sequence& sequence, const std::vector<ClipShift>& shifts,
                     std::vector<TimelineItem> brought, int64_t broughtMs);
