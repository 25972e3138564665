// An element on its way under the mouse. It says what the release would do, as an edit: the window paints a
// copy of the content with it, and gives it to the project in the end.
#pragma once

#include "editor/project/content/projectcontent.h"

struct TimelineDrag
{
    enum Kind
    {
        Move,
        MoveEnd,
        Copy // of a clip, with the right button
    };

    // Returns the element as it is named afterwards; none when it cannot go there.
    Element Apply(ProjectContent& content) const;

    Kind kind = Move;
    Element element;
    int64_t grabTimeMs = 0; // under the press
    int64_t timeMs = 0;     // under the mouse now
    int track = -1;         // the same; only a copy leaves its row
};

// The index at which a clip goes in before the one that a time lies in or before.
int InsertIndexAt(const Track& track, int64_t ms);
