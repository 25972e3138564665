// Creates small projects with a single clip, whose pictures are shown in pages and dialogs.
#pragma once

#include "editor/project/content/projectcontent.h"

// Returns the clip as its effects get it: cropped, rotated and with its colours, but without its style. It
// fills a frame of the same shape.
ProjectContent ClipAlone(const Sequence& sequence, TimelineItem clip);
// Does the same with the track's clip at that time. The picture is black if there is none.
ProjectContent ClipAloneAt(const Sequence& sequence, int track, int64_t ms);
// Returns the track's clip at that time as the project shows it, at its place in the frame, but without its
// effects and its transition.
ProjectContent ClipInFrameAt(const Sequence& sequence, int track, int64_t ms);

// Returns the time closest to `ms` at which an item with this time span is visible.
inline int64_t TimeWithin(TimeSpan span, int64_t ms)
{
    return std::clamp(ms, span.startMs, std::max(span.startMs, span.endMs - 1));
}
