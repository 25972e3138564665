// The menu "Produce and share": the wizard, and the outputs that need none.
#pragma once

#include <optional>

#include "common/files/filedialogs.h"
#include "editor/render/exportjob.h"
#include "framework/wnd.h"

class ProductionCommands
{
public:
    ProductionCommands(TimelineProject& project, const DrawingLibraries& libraries, const CWnd& owner)
        : project(project), libraries(libraries), owner(owner)
    {
    }

    static std::vector<int> Ids();
    void Run(int command);

private:
    void ProduceAndShare();
    void QuickOutput(FormatMode mode);
    void ExportAudio();
    void ExportFrame();
    // Empty when the user has cancelled, or has named a source of the film.
    CString ChooseTarget(const FileFilter& filter) const;
    // Starts a job and waits for it behind the progress window. Whether the file was made; a failure is
    // reported.
    bool Produce(const CString& message, const std::function<bool(ExportJob&)>& start);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    const CWnd& owner;
    std::optional<ExportSettings> quickOutput; // the next one begins with the values of the last
    CSize sizeAtQuickOutput;                   // the project's own
};
