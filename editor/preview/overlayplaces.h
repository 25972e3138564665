// Where the things that the user may move lie in the frame. All rectangles are percent of the frame.
#pragma once

#include "editor/project/content/projectcontent.h"

// The overlays of a kind that show at the time, and the selected element when it is one; none of a locked
// track. Of the clips those count that lie over the first video track.
std::vector<Element> MovableOverlaysAt(const ProjectContent& content, int64_t ms, ElementKind kind,
                                       const Element& selection);

// For one of these. An effect's rectangle is kept in percent of the clip that it changes at the time.
FloatRect PlaceOfOverlay(const ProjectContent& content, int64_t ms, const Element& overlay);
// An effect stays inside its clip, and of the others a corner stays in the frame.
void PlaceOverlay(ProjectContent& content, int64_t ms, const Element& overlay, FloatRect place);
