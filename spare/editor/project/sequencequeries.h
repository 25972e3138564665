// Further questions about the tracks of a sequence.
#pragma once

#include <algorithm>

#include "editor/project/content/sequence.h"

inline int CountTracksOfType(const Sequence& sequence, TrackType type)
{
    return int(std::ranges::count(sequence.tracks, type, &Track::trackType));
}

// Returns an empty path if there is no such item.
inline CString GetItemSourcePath(const Sequence& sequence, int track, int index)
{
    const TimelineItem* const item = sequence.GetItem(track, index);
    return item ? item->sourcePath : CString();
}
