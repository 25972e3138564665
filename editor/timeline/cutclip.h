// The clip that was cut and that the next Paste will move. It stays the same clip through all edits, even if
// the film contains others of the same file.
#pragma once

#include <memory>

#include "editor/project/content/projectcontent.h"

class CutClip
{
public:
    using State = std::shared_ptr<const ProjectContent>; // after an undo step

    CutClip(Element clip, State state) : clip(clip), state(std::move(state)) {}

    // Returns the clip in the present content, or nothing if it was removed.
    Element FindIn(const ProjectContent& content) const;
    // Call it after each undo step. A removed clip exists again after the removal was undone.
    void Follow(const State& now);
    // Call this instead if the place of the clip after the step is known. It is empty if the clip was
    // removed.
    void Follow(const State& now, const Element& place);

private:
    Element clip;
    State state; // the last one that contains the clip
    bool isRemoved = false;
};
