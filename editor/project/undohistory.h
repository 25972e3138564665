// The undo history: the current state, ten previous ones, and those that can be redone.
#pragma once

#include <deque>
#include <functional>
#include <memory>

#include "editor/project/content/projectcontent.h"

class UndoHistory
{
public:
    static constexpr size_t UndoLimit = 10;

    using State = std::shared_ptr<const ProjectContent>;

    // Clears the history.
    void Reset(State state);
    // Adds the state after an edit. Undone states can't be redone any more.
    void PushUndoState(State state);
    const State& Present() const { return states[present]; }

    bool CanUndo() const { return present > 0; }
    bool CanRedo() const { return present + 1 < states.size(); }
    bool Undo();
    bool Redo();
    void ClearRedoList() { states.resize(present + 1); }

    // Removes a previous state, so that it and the next one are undone in one step.
    void Forget(const State& state);

    // Changes all states. Use it for what the user must not be able to undo.
    void Amend(const std::function<void(ProjectContent&)>& amend);

private:
    std::deque<State> states{std::make_shared<ProjectContent>()};
    size_t present = 0;
};
