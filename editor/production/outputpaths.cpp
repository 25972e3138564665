#include "editor/production/outputpaths.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/wide.h"

namespace {

bool IsSamePath(const CString& one, const CString& other)
{
    return CompareStringOrdinal(WidePath(one).c_str(), -1, WidePath(other).c_str(), -1, TRUE) == CSTR_EQUAL;
}

} // namespace

CString StandardOutputFolder()
{
    CreateDirectoryW(WidePath(Places().OutputFolder()).c_str(), nullptr);
    return Places().OutputFolder();
}

CString ProductionFolder()
{
    CString folder = ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto");
    if (folder.empty() || !IsFolder(folder)) SetProductionFolder(folder = StandardOutputFolder());
    return folder;
}

void SetProductionFolder(const CString& folder)
{
    WriteProfileString(Places().LogConfigPath(), "Creation", "Saveto", folder);
}

CString WithExtension(const CString& path, const CString& extension)
{
    return _stricmp(GetFileExtension(path).c_str(), extension.c_str()) == 0 ? path : path + extension;
}

bool CheckNotASource(const Sequence& sequence, const CString& path)
{
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (IsSamePath(item.sourcePath, path)) {
                AfxMessageBox("This file is used on the timeline. Please choose another name.\n" + path);
                return false;
            }
    return true;
}

bool MayReplace(const CString& path)
{
    return !FileExists(path) || AfxMessageBox(IDS_FILE_EXISTS, MB_YESNO) == IDYES;
}
