// A film's picture and its sound are clips of two tracks. They are in step while both play the same moment
// of their file.
#pragma once

#include "editor/project/content/clipshifts.h"

// Its pictures, or some of them, are shown while it is heard.
bool IsInStep(const Sequence& sequence, const TimelineItem& sound);
// Some of its pictures are on the timeline, but at another time.
bool IsOutOfStep(const Sequence& sequence, const TimelineItem& sound);

// What is heard of a film, or of a part of one, while it is shown. The times count from its start.
std::vector<TimelineItem> SoundsOf(const Sequence& sequence, const TimelineItem& film);

// The sounds that were in step with the clips go where those went, or go with them; then `brought` join the
// clip that begins at the time. One that finds no room on its track goes to another. Locked tracks stay.
// False when a sound has found no track.
bool TakeSoundsAlong(Sequence& sequence, const std::vector<ClipShift>& shifts,
                     std::vector<TimelineItem> brought, int64_t broughtMs);
