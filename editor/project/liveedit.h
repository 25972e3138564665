#pragma once

#include "editor/project/timelineproject.h"

// Runs a dialog that reports changes. `preview` shows its settings with project.Preview. OK makes them one
// undo step. Otherwise they are reverted and the result is false.
template<class Dialog>
bool RunWithPreview(TimelineProject& project, Dialog& dialog, const std::function<void()>& preview)
{
    dialog.onChange = preview;
    if (dialog.DoModal() != IDOK) {
        project.Revert();
        return false;
    }
    preview();
    project.Commit();
    return true;
}
