/*
 * Keeps whole project states in one queue with an index to the present one: undo and redo only
 * move the index, while an edit cuts off what lies behind it and appends a new step.
 */
#include "editor/project/undohistory.h"

#include <algorithm>
#include <utility>

void UndoHistory::Reset(State state, Clips clips)
{
    steps = {{std::move(state), std::make_shared<const Clips>(std::move(clips))}};
    present = 0;
}

void UndoHistory::Push(Step step)
{
    ClearRedoList();
    steps.push_back(std::move(step));
    if (steps.size() > UndoLimit + 1) steps.pop_front();
    present = steps.size() - 1;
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

void UndoHistory::Forget(uint64_t number)
{
    const auto found = std::ranges::find(steps, number, &Step::number);
    // An unknown number gives the end of the queue and also returns here, so only steps before the
    // present one are erased. With present at 3, these are 0 to 2.
    if (found - steps.begin() >= ptrdiff_t(present)) return;
    steps.erase(found);
    --present;
}

void UndoHistory::Amend(const std::function<void(ProjectContent&)>& amend)
{
    for (Step& step : steps) {
        const auto amended = std::make_shared<ProjectContent>(*step.content);
        amend(*amended);
        step.content = amended;
    }
}

void UndoHistory::AmendClips(const std::function<void(Clips&)>& amend)
{
    for (Step& step : steps) {
        const auto amended = std::make_shared<Clips>(*step.clips);
        amend(*amended);
        step.clips = amended;
    }
}
