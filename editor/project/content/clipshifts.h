// Where the clips of video tracks went in an edit, and how that which is timed to their pictures follows
// them.
#pragma once

#include "editor/project/content/projectcontent.h"

struct ClipShift
{
    // A time inside the clip or at its end, afterwards. Of a clip that has gone: where it was.
    int64_t Follow(int64_t ms) const;

    TimelineItem clip;                // as it was
    int fromTrack = -1, toTrack = -1; // it has gone when the second is -1
    TimeSpan now;
};

// The edit took one clip from its place and put one in: the same, when it only slid or grew. Either may be
// none. The result is in the order of time and holds all clips of the tracks concerned.
std::vector<ClipShift> ShiftsOf(const Sequence& before, const Sequence& after, const Element& taken,
                                const Element& put);

// Effects follow the clip of their track over which they begin; captions, callouts, cursor effects, quizzes
// and markers that of the first video track. What was shown only over a clip that has gone goes too, while
// what has no length comes to lie at the cut. What begins over no clip stays, and so does a locked row.
void TakeRecordsAlong(ProjectContent& content, const std::vector<ClipShift>& shifts);
