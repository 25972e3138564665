// Moves effects, captions, callouts, cursor effects, quizzes and markers together with their pictures.
// Effects follow the pictures of their own track, callouts those on which they lie, and all others the film
// to which they belong (filmtracks.h).
#pragma once

#include "editor/project/content/clipshifts.h"

enum class FollowingRecords
{
    All,
    // Those that hide something, maybe a password, like a blur or a filled callout. If they have a text or a
    // picture, they stay when their pictures were removed.
    Covers
};

// A record whose pictures are now separate is divided. A record whose pictures were all removed is also
// removed, but one without a duration moves to the cut. Records after the last clip follow its end, and those
// on locked tracks don't change. `before` is the sequence before the edit, from which the shifts were made.
void TakeRecordsAlong(ProjectContent& content, const Sequence& before, const ClipShifts& moved,
                      FollowingRecords following = FollowingRecords::All);
// If pictures were copied, also copies what was shown over them in `source`. Markers are not copied, since
// each names one place on the timeline.
void CopyRecordsAlong(ProjectContent& content, const ProjectContent& source, const ClipShift& copied,
                      FollowingRecords following = FollowingRecords::All);

// Returns whether the film has any Covers.
bool HasCovers(const ProjectContent& content);

// Removes exact edges that an edit of the times has made invalid. They have no effect and aren't stored.
// Returns whether there was any.
bool DropOldExactEdges(ProjectContent& content);
