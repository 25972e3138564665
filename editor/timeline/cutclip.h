// The clip that was cut and that the next Paste will move. It stays the same clip through all edits, even if
// the film contains others of the same file. If it was divided, it continues as the first part.
#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "editor/project/content/projectcontent.h"

class CutClip
{
public:
    using State = std::shared_ptr<const ProjectContent>; // after an undo step

    CutClip(Element clip, const State& state) { Follow(state, clip); }

    // Returns the clip in the present content, or nothing if it was removed.
    Element FindIn(const ProjectContent& content) const;
    // Call it after each undo step, undo and redo. A removed clip exists again after the removal was undone.
    void Follow(const State& now);
    // Call this instead if the place of the clip after the step is known. It is empty if the clip was
    // removed.
    void Follow(const State& now, const Element& place);

    // Call it before all undo steps change in the same way, such as the paths of their files.
    void Amend(const std::function<void(ProjectContent&)>& amend);

private:
    Element clip; // empty if it was removed
    State state;  // the last one
    // Its places after the steps that can be undone or redone.
    std::vector<std::pair<std::weak_ptr<const ProjectContent>, Element>> places;
};
