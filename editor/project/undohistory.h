// The undo history: the current state, ten previous ones, and those that can be redone. A state consists of
// the project's content, the clip box, and what was selected when the user left it.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"

// The part of a clip between the marks. It stands for the same clip as long as that has the same time.
struct MarkedPart
{
    Element clip;
    TimeSpan whole, part;
};

struct SelectionState
{
    int track = 0;
    Element element;
    std::optional<MarkedPart> marks;
};

class UndoHistory
{
public:
    static constexpr size_t UndoLimit = 10;

    using State = std::shared_ptr<const ProjectContent>;
    using Clips = std::vector<ClipboxRecord>;

    // Clears the history.
    void Reset(State state, Clips clips);
    // Add the state after an edit. Undone states can't be redone any more.
    void PushUndoState(State state) { Push({std::move(state), steps[present].clips}); }
    void PushClips(Clips clips) { Push({Present(), std::make_shared<const Clips>(std::move(clips))}); }
    const State& Present() const { return steps[present].content; }
    const std::shared_ptr<const Clips>& PresentClips() const { return steps[present].clips; }
    // Returns a number that no other state has, and that stays the same when the state is amended.
    uint64_t PresentNumber() const { return steps[present].number; }

    // Call it before the present state is left. An undo or redo that returns to it selects the same again.
    void Remember(SelectionState selected) { steps[present].selected = std::move(selected); }
    const SelectionState& Remembered() const { return steps[present].selected; }

    bool CanUndo() const { return present > 0; }
    bool CanRedo() const { return present + 1 < steps.size(); }
    bool Undo();
    bool Redo();
    void ClearRedoList() { steps.resize(present + 1); }

    // Removes a previous state, so that it and the next one are undone in one step.
    void Forget(uint64_t number);

    // Change all states. Use them for what the user must not be able to undo.
    void Amend(const std::function<void(ProjectContent&)>& amend);
    void AmendClips(const std::function<void(Clips&)>& amend);

private:
    struct Step
    {
        State content = std::make_shared<ProjectContent>();
        std::shared_ptr<const Clips> clips = std::make_shared<Clips>();
        SelectionState selected{};
        uint64_t number = ++lastNumber;
    };
    static inline uint64_t lastNumber = 0;
    void Push(Step step);

    std::deque<Step> steps{1};
    size_t present = 0;
};
