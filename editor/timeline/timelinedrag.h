// An element that is being dragged. Apply makes the change that releasing the mouse would make. The window
// uses it on a copy of the content for painting, and finally on the project.
#pragma once

#include "editor/project/content/projectcontent.h"

struct TimelineDrag
{
    enum Kind
    {
        Move,
        MoveEnd,
        Copy // copies a clip; started with the right button
    };

    // Returns the element with its new index, or none if it can't be placed there.
    Element Apply(ProjectContent& content) const;

    Kind kind = Move;
    Element element;
    int64_t grabTimeMs = 0; // where the drag started
    int64_t timeMs = 0;     // at the current mouse position
    int track = -1;         // only a copy can change the track
};

// Returns the index at which a clip is inserted for this time.
int InsertIndexAt(const Track& track, int64_t ms);
