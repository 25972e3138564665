// How effects, captions, callouts, cursor effects, quizzes and markers follow the pictures that they are
// timed to. Effects belong to the pictures of their own track, all others to those of the first video track.
#pragma once

#include "editor/project/content/clipshifts.h"

// What covered pictures that are apart now becomes several records. What was shown only over pictures that
// have gone goes too, while what has no length comes to lie at the cut. What lies behind the film stays, and
// so does a locked row.
void TakeRecordsAlong(ProjectContent& content, const std::vector<ClipShift>& shifts);
// Pictures that are shown once more get what lay over them in the content that they were copied from. Only
// markers are not repeated: each names one place of the timeline.
void CopyRecordsAlong(ProjectContent& content, const ProjectContent& source, const ClipShift& copied);
