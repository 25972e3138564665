#pragma once

#include "editor/project/timelineproject.h"

// Runs a dialog that says when it changes: `preview` then puts its settings into the project's Preview. OK
// makes all that one step of the history; anything else takes it back and gives false.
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
