/*
 * Runs the recorder as a separate process and gets the paths of its files through a shared block.
 * After Start, the owner calls Poll repeatedly until it returns a result, which also ends the
 * waiting.
 */
#include "editor/panels/clipbox/recorderlink.h"

#include "common/files/explorer.h"
#include "common/system/process.h"
#include "common/text/strings.h"
#include "editor/places.h"

namespace {

CStringArray FilesOf(const CString& text)
{
    CStringArray files;
    for (const CString& piece : SplitString(text, "|"))
        if (const CString path = Trim(piece); !path.empty()) files.push_back(PreferVirtualStore(path));
    return files;
}

} // namespace

CString RecorderLink::ProgramPath()
{
    return Places().programFolder + "\\Recorder\\Vestrel.exe";
}

bool RecorderLink::Start(HWND window)
{
    if (!block.Create()) return false;
    // Must be set before the launch, so that the recorder finds the window from its start.
    block.SetEditorWindow(window);
    process = LaunchProgram(ProgramPath());
    if (!process) block.TakeEditorWindow();
    return IsWaiting();
}

std::optional<RecorderLink::Result> RecorderLink::Poll()
{
    // The order matters: a recorder that returns its file and ends between both checks has not crashed.
    const bool ended = WaitForSingleObject(process, 0) != WAIT_TIMEOUT;
    const std::optional<CString> text = block.TakeRecording();
    if (!text && !ended) return {};
    DWORD code = 0;
    GetExitCodeProcess(process, &code);
    process.Reset();
    block.TakeEditorWindow();
    // A returned text counts whatever the exit code is. Without one, code 0 gives an empty result
    // that isn't a crash.
    return text ? Result{FilesOf(*text)} : Result{.crashed = code != 0};
}
