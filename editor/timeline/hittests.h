// What a row shows, and what lies under a point of the timeline.
#pragma once

#include "editor/timeline/timelinelayout.h"

// The elements of a track that may be in sight, in the order of painting: the selected one over its like.
std::vector<Element> ElementsOfRow(const TimelineLayout& layout, const ProjectContent& content, int track,
                                   const Element& selection);
// The kind that a track of this type holds besides clips, if any.
ElementKind RecordKindOf(TrackType type);

// The topmost one, on a row or, for a marker, on the ruler.
Element ElementAtPoint(const TimelineLayout& layout, const ProjectContent& content, const Element& selection,
                       CPoint point);
