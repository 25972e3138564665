// Finds and changes the places of movable items in the frame. All rectangles are in percent of the frame.
#pragma once

#include "editor/project/content/projectcontent.h"

// Returns the visible items of a kind at this time, and the selected one even if it has another kind.
// Excludes locked tracks. For clips, only those above the first video track count. They can also be selected
// together with effects.
std::vector<Element> MovableOverlaysAt(const ProjectContent& content, int64_t ms, ElementKind kind,
                                       const Element& selection);

// Returns the place of one of these items. The area of an effect is stored in percent of its clip.
FloatRect PlaceOfOverlay(const ProjectContent& content, int64_t ms, const Element& overlay);
// Returns the smallest change of the place that a project can store, or 0 if any change can be stored.
FloatPoint SmallestStepOf(const ProjectContent& content, int64_t ms, const Element& overlay);
// Effects are kept inside their clip, and at least a corner of other items inside the frame.
void PlaceOverlay(ProjectContent& content, int64_t ms, const Element& overlay, FloatRect place);
