/*
 * Helpers that the recorder's tools share: file filters, questions about target files, and playing
 * the result. Access to files runs inside AskWithCancel, so that the user can give up waiting, and
 * an empty optional then means Cancel.
 */
#include "recorder/tools/tool.h"

#include <algorithm>

#include "common/files/paths.h"
#include "common/system/process.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "skin/controls/linklabel.h"
#include "skin/windows/askwithcancel.h"

FileFilters FiltersFor(const CStringArray& extensions)
{
    FileFilters filters;
    // The pattern also serves as the visible name: ".avi" becomes "*.avi" twice.
    for (const CString& extension : extensions) filters.push_back({"*" + extension, "*" + extension});
    return filters;
}

CString ChooseTarget(HWND owner, const FileFilters& filters, const CString& suggestion,
                     const CStringArray& sources)
{
    // Asks again until the name is no source or the user cancels. Writing to a source would
    // destroy what is still being read.
    for (;;) {
        const CString target = ChooseSaveFile(owner, filters, suggestion);
        if (target.empty()) return target;
        const std::optional<bool> isSource = AskWithCancel(LoadText(IDS_PREPARING), [=] {
            return std::ranges::any_of(sources,
                                       [&](const CString& source) { return IsSameFile(source, target); });
        });
        // Cancelling the wait ends the whole question, like Cancel in the file dialog.
        if (!isSource) return {};
        if (!*isSource) return target;
        AfxMessageBox(IDS_SAME_FILE);
    }
}

bool MayReplaceFile(const CString& path)
{
    const std::optional<bool> exists =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return FileExists(path); });
    // Without a value the user has cancelled, which gives false. A file that doesn't exist may be
    // written without a question, which gives true.
    if (!exists || !*exists) return exists.has_value();
    return AfxMessageBox(LoadText(IDS_REPLACE_FILE) + "\n" + path, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

CString PlayerProgram()
{
    return GetModuleFolder() + "\\Player\\WqzPlayer.exe";
}

// Doesn't start self-playing files, because they may come from an unknown source.
void PlayFile(const CString& path)
{
    const std::optional<CStringArray> parts =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return PartsOf(path); });
    if (!parts) return;
    // Only our player receives the list of all parts. For other files the path alone is opened,
    // and both ways lead to the same message if they fail.
    const bool isPlayed =
        IsRecordingName(path) ? bool(LaunchProgram(PlayerProgram(), *parts)) : LinkTarget(path).Open();
    if (!isPlayed) AfxMessageBox(IDS_NO_PLAYER);
}
