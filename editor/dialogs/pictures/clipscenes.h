// Small films of a single clip, for the pictures of pages and dialogs.
#pragma once

#include "editor/project/content/projectcontent.h"

// The clip as its effects get it: cropped, turned and coloured, and without its style. It fills a frame that
// has the shape of its place.
ProjectContent ClipAlone(const Sequence& sequence, TimelineItem clip);
// The same for the clip that a track has at the time; a black film when it has none.
ProjectContent ClipAloneAt(const Sequence& sequence, int track, int64_t ms);

// The time nearest to `ms` at which something shows that lasts for the span.
inline int64_t TimeWithin(TimeSpan span, int64_t ms)
{
    return std::clamp(ms, span.startMs, std::max(span.startMs, span.endMs - 1));
}
