// The commands New, Open, Save and Save as, with their questions and messages.
#pragma once

#include "editor/project/timelineproject.h"
#include "framework/wnd.h"

class ProjectCommands
{
public:
    ProjectCommands(TimelineProject& project, const CWnd& owner) : project(project), owner(owner) {}

    void NewProject();
    void OpenProject();
    void OpenProjectFile(const CString& path);
    void SaveProject();
    void SaveProjectAs();

    // Changes are saved automatically. So this asks the user only if that has failed and fails again.
    bool MayLeaveProject();
    // Removes the folders of projects that were never changed.
    static void RemoveEmptyProjectFolders();

private:
    TimelineProject& project;
    const CWnd& owner;
};
