#include "recorder/tools/tool.h"

#include <algorithm>

#include "common/files/paths.h"
#include "common/system/process.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "recorder/resource.h"
#include "skin/controls/linklabel.h"

FileFilters FiltersFor(const CStringArray& extensions)
{
    FileFilters filters;
    for (const CString& extension : extensions) filters.push_back({"*" + extension, "*" + extension});
    return filters;
}

CString ChooseTarget(HWND owner, const FileFilters& filters, const CString& suggestion,
                     const CStringArray& sources)
{
    for (;;) {
        const CString target = ChooseSaveFile(owner, filters, suggestion);
        const auto isTarget = [&](const CString& source) { return IsSameFile(source, target); };
        if (target.empty() || std::ranges::none_of(sources, isTarget)) return target;
        AfxMessageBox(IDS_SAME_FILE);
    }
}

bool MayReplaceFile(const CString& path)
{
    return !FileExists(path) ||
           AfxMessageBox(LoadText(IDS_REPLACE_FILE) + "\n" + path, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

// Doesn't start self-playing files, because they may come from an unknown source.
void PlayFile(const CString& path)
{
    const bool isPlayed = IsRecordingName(path)
                              ? bool(LaunchProgram(GetModuleFolder() + "\\Player\\WqzPlayer.exe", {path}))
                              : LinkTarget(path).Open();
    if (!isPlayed) AfxMessageBox(IDS_NO_PLAYER);
}
