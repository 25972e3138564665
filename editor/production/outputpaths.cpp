#include "editor/production/outputpaths.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/places.h"
#include "editor/render/export/productions.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/wide.h"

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

bool CheckNotASource(const ProjectContent& content, const CString& path)
{
    const bool isSource = IsSourceFile(content, path);
    if (isSource) AfxMessageBox(SourceFileMessage + path);
    return !isSource;
}

bool MayReplace(const CString& path)
{
    return !FileExists(path) ||
           AfxMessageBox(LoadText(IDS_FILE_EXISTS) + "\n" + path, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}
