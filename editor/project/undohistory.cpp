#include "editor/project/undohistory.h"

#include <algorithm>
#include <utility>

void UndoHistory::Reset(State state)
{
    states = {std::move(state)};
    present = 0;
}

void UndoHistory::PushUndoState(State state)
{
    ClearRedoList();
    states.push_back(std::move(state));
    if (states.size() > UndoLimit + 1) states.pop_front();
    present = states.size() - 1;
}

bool UndoHistory::Undo()
{
    if (!CanUndo()) return false;
    --present;
    return true;
}

bool UndoHistory::Redo()
{
    if (!CanRedo()) return false;
    ++present;
    return true;
}

void UndoHistory::Forget(const State& state)
{
    const auto found = std::ranges::find(states, state);
    if (found - states.begin() >= ptrdiff_t(present)) return;
    states.erase(found);
    --present;
}

void UndoHistory::Amend(const std::function<void(ProjectContent&)>& amend)
{
    for (auto& state : states) {
        const auto amended = std::make_shared<ProjectContent>(*state);
        amend(*amended);
        state = amended;
    }
}
