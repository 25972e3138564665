// A film's picture and its sound are clips of two tracks. They are in step while both play the same moment
// of their file.
#pragma once

#include "editor/project/content/sequence.h"

// Its pictures are shown while it is heard.
bool IsInStep(const Sequence& sequence, const TimelineItem& sound);
// Its pictures are on the timeline, but at another time.
bool IsOutOfStep(const Sequence& sequence, const TimelineItem& sound);

// Before a stretch of a video track is deleted: takes the sounds of its films out of that stretch, and moves
// those of the later films back as far as the films will go. Locked tracks stay.
void CloseSoundsOver(Sequence& sequence, int filmTrack, int64_t startMs, int64_t endMs);
