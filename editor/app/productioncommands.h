// The commands of the menu "Produce and share": the wizard, and the outputs without one.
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
    // Returns an empty text if the user cancels or selects a file that the project uses.
    CString ChooseTarget(const FileFilter& filter) const;
    // Starts a job and waits with a progress window. Returns nothing if no file was created; failures are
    // shown to the user. Otherwise, returns the message about what the file lacks, which is usually empty.
    std::optional<CString> Produce(const CString& message, const std::function<bool(ExportJob&)>& start);

    TimelineProject& project;
    const DrawingLibraries& libraries;
    const CWnd& owner;
    // The next output of the same project starts with the values of the last one.
    std::optional<ExportSettings> quickOutput;
    ExportSettings defaultsAtQuickOutput; // the project's own settings at that time
    CString projectAtQuickOutput;
};
