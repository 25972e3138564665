// Puts a media file on the timeline, like a drop on a track.
#pragma once

#include "editor/project/content/followers.h"
#include "editor/project/timelineproject.h"

// Adds the result of BuildItemsFromMedia and selects it. Returns its index, or -1 if the track accepts
// nothing.
inline int AddItemsAt(TimelineProject& project, int track, int64_t ms, std::vector<TimelineItem> items)
{
    Element added;
    project.Change([&](ProjectContent& content) { added = AddMedia(content, track, ms, std::move(items)); });
    if (added) project.Select(added);
    return added.index;
}
