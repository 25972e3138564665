// Finds the elements on a track, and those at a point of the timeline.
#pragma once

#include "editor/timeline/timelinelayout.h"

// Returns the elements that may be visible, in the order of painting. The selected one is drawn above others
// of its kind.
std::vector<Element> ElementsOfRow(const TimelineLayout& layout, const ProjectContent& content, int track,
                                   const Element& selection);
// Returns the kind of the records on a track of this type, if there is one besides clips.
ElementKind RecordKindOf(TrackType type);

// Returns the topmost element on a track or, for markers, on the ruler.
Element ElementAtPoint(const TimelineLayout& layout, const ProjectContent& content, const Element& selection,
                       CPoint point);
