#include "editor/places.h"

#include <windows.h>
#include <shlobj.h>

#include "common/files/folders.h"
#include "common/files/settings.h"
#include "common/files/writablefolder.h"
#include "editor/resource.h"
#include "common/files/paths.h"
#include "framework/wide.h"

void EditorPlaces::SetFolders(const CString& program, const CString& writable)
{
    programFolder = program;
    writableFolder = writable;
    outputFolder = writable + "\\Output";
    projectsFolder = writable + "\\Proj";
    clipFolder = writable + "\\Recordings";
    CreateDirectoryW(WidePath(TempFolder()).c_str(), nullptr);
    // The user's settings are initially a copy of the installed ones.
    CopyFileW(WidePath(program + "\\LogConfig.dat").c_str(), WidePath(LogConfigPath()).c_str(), TRUE);
    productName = ReadProfileString(LogConfigPath(), "LogConfig", "ProductName");
    if (productName.empty()) productName = PRODUCT_NAME;
}

void EditorPlaces::KeepResultsForUser()
{
    const auto use = [](CString& folder, bool isUsed, int place) {
        const CString better = isUsed ? "" : MakeFolderForUser(place);
        if (!better.empty()) folder = better;
    };
    use(clipFolder, false, CSIDL_MYVIDEO);
    use(outputFolder, !IsFolderEmpty(outputFolder), CSIDL_MYVIDEO);
    use(projectsFolder, !ListSubfolders(projectsFolder).empty(), CSIDL_PERSONAL);
}

EditorPlaces& Places()
{
    static EditorPlaces places;
    return places;
}

CString EditorPlaces::NewClipPath(const CString& extension) const
{
    CreateDirectoryW(WidePath(clipFolder).c_str(), nullptr);
    const CString start = clipFolder + "\\" + NewOutputName();
    CString path = start + extension;
    for (int number = 2; FileExists(path); ++number) path = start + Format("_%d", number) + extension;
    return path;
}

CString NewOutputName()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    return Format("%04d%02d%02d_%02d%02d%02d", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute,
                  now.wSecond);
}
