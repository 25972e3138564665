#include "common/files/movedfolder.h"

#include <algorithm>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"

static bool IsEqual(const CString& one, const CString& other)
{
    return !_stricmp(one.c_str(), other.c_str());
}

// Returns whether this is a drive or a network share.
static bool IsTop(const CString& folder)
{
    return std::ranges::count(folder, '\\') <= (folder.starts_with("\\\\") ? 3 : 0);
}

CString TakeFormerFolder(const CString& settingsPath)
{
    const CString folder = GetFolderOfPath(settingsPath);
    const CString former = ReadProfileString(settingsPath, "Place", "Folder");
    if (IsEqual(former, folder)) return {};
    WriteProfileString(settingsPath, "Place", "Folder", folder);
    return former;
}

CString PathAfterMove(const CString& path, const CString& former, const CString& folder)
{
    const bool isInside = !former.empty() && IsEqual(path.substr(0, former.size()), former) &&
                          (path.size() == former.size() || path[former.size()] == '\\');
    return isInside ? folder + path.substr(former.size()) : path;
}

bool MovedFiles::Exists(const CString& parent)
{
    const auto [found, isNew] = folders.try_emplace(parent);
    if (isNew) found->second = IsFolder(parent);
    return found->second;
}

CString MovedFiles::Find(const CString& path, const std::function<bool(const CString& found)>& isRight)
{
    const auto [result, isNew] = results.try_emplace(path, path);
    // The user may have replaced the file on purpose, so an old copy must not take its place.
    if (!isNew || path.empty() || FileExists(path)) return result->second;
    const CString name = "\\" + GetFileNameOfPath(path);
    CStringArray ends{""}; // of the path, without the name; the longest one is the last
    CString top = GetFolderOfPath(path);
    for (; !IsTop(top); top = GetFolderOfPath(top))
        ends.push_back("\\" + GetFileNameOfPath(top) + ends.back());
    const bool isConnected = Exists(top + "\\");

    for (size_t i = ends.size(); i-- > 0;) {
        // Above the document, the name alone could be that of another file, unless the file was in no folder.
        const bool isUnclear = i == 0 && ends.size() > 1;
        for (CString parent = folder;; parent = GetFolderOfPath(parent)) {
            const CString found = parent + ends[i] + name;
            if (Exists(parent + ends[i]) && FileExists(found)) {
                if (isRight(found)) return result->second = found;
                if (result->second == path && (isConnected || parent == folder)) result->second = found;
            }
            if (isUnclear || IsTop(parent)) break;
        }
    }
    return result->second;
}
