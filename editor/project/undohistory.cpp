#include "editor/project/undohistory.h"

void UndoHistory::Reset(const ProjectContent& content)
{
    states = {std::make_shared<ProjectContent>(content)};
    present = 0;
}

void UndoHistory::PushUndoState(const ProjectContent& content)
{
    ClearRedoList();
    states.push_back(std::make_shared<ProjectContent>(content));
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

void UndoHistory::Amend(const std::function<void(ProjectContent&)>& amend)
{
    for (auto& state : states) {
        const auto amended = std::make_shared<ProjectContent>(*state);
        amend(*amended);
        state = amended;
    }
}
