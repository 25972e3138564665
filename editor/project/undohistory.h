// The states that a project went through: the present one, ten before it, and those that were undone.
#pragma once

#include <deque>

#include "editor/project/content/projectcontent.h"

class UndoHistory
{
public:
    static constexpr size_t UndoLimit = 10;

    // Forgets everything before.
    void Reset(const ProjectContent& content);
    // The state after an edit. What was undone cannot be redone any more.
    void PushUndoState(const ProjectContent& content);
    const ProjectContent& Present() const { return states[present]; }

    bool CanUndo() const { return present > 0; }
    bool CanRedo() const { return present + 1 < states.size(); }
    bool Undo();
    bool Redo();

private:
    std::deque<ProjectContent> states = std::deque<ProjectContent>(1);
    size_t present = 0;
};
