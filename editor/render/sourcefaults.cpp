#include "editor/render/sourcefaults.h"

#include <algorithm>

#include "common/files/paths.h"

void SourceFaults::Report(const CString& path)
{
    const std::lock_guard held(lock);
    if (std::ranges::find(paths, path) == paths.end()) paths.push_back(path);
}

CStringArray SourceFaults::TakeNew()
{
    const std::lock_guard held(lock);
    CStringArray messages;
    for (; taken < paths.size(); ++taken)
        messages.push_back(
            "The source \"" + paths[taken] +
            (FileExists(paths[taken]) ? "\" is damaged or cannot be read." : "\" is missing."));
    return messages;
}

void SourceFaults::Forget()
{
    const std::lock_guard held(lock);
    paths.clear();
    taken = 0;
}
