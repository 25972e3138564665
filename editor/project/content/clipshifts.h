// Where the pictures of video tracks went in an edit, and how everything that is timed to them follows. All
// edits of the timeline go by this one mapping.
#pragma once

#include "editor/project/content/projectcontent.h"

// A stretch of a track that an edit has left in one piece: a clip, or what was free between clips.
struct ClipShift
{
    bool IsGap() const { return clip.sourcePath.empty(); }
    // A time inside the stretch or at its end, afterwards. Of one that has gone: where it was.
    int64_t Follow(int64_t ms) const;
    // What the stretch has of the span, afterwards. Empty when there is nothing left.
    TimeSpan Follow(TimeSpan span) const;

    TimelineItem clip;                // as it was
    int fromTrack = -1, toTrack = -1; // it has gone when the second is -1
    TimeSpan now;
};

// The edit took one clip from its place and put one in: the same, when it only slid or grew. Either may be
// none. The result holds all that the tracks concerned consisted of, in the order of time.
std::vector<ClipShift> ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken,
                                const Element& put);
