/*
 * Finds the folder for productions and checks an output path before it is used. The disk is
 * queried inside AskWithCancel, whose result can be empty, so each caller decides what a missing
 * answer means: the checks refuse the path, and the folder falls back to the standard one.
 */
#include "editor/production/outputpaths.h"

#include <windows.h>
#include <shlwapi.h>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/places.h"
#include "editor/render/export/productions.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "skin/windows/askwithcancel.h"

static constexpr char DiskMessage[] = "Loading ..."; // shown while a disk doesn't respond

CString StandardOutputFolder()
{
    const CString folder = Places().OutputFolder();
    // The call also fails if the folder already exists, so its result isn't looked at.
    AskWithCancel(DiskMessage, [=] { return CreateDirectoryW(WidePath(folder).c_str(), nullptr); });
    return folder;
}

// Returns whether its drive or its server can be used now.
static bool IsConnected(const CString& folder)
{
    // The path is cut in place, so this works on a copy: "D:\Films\New" becomes "D:\".
    std::wstring root = Wide(folder);
    return PathStripToRootW(root.data()) && IsFolder(Narrow(root.c_str()));
}

CString ProductionFolder()
{
    const CString folder = ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto");
    const auto answer = AskWithCancel(DiskMessage, [=] {
        const bool exists = IsFolder(folder);
        return std::pair{exists, !exists && (folder.empty() || IsConnected(folder))};
    });
    // Without an answer, both are false: the standard folder is used this time, but the stored one
    // is kept. It is overwritten only if it is empty or missing from a connected drive.
    const auto [exists, isGone] = answer.value_or(std::pair{false, false});
    if (exists) return folder;
    const CString standard = StandardOutputFolder();
    if (isGone) SetProductionFolder(standard);
    return standard;
}

void SetProductionFolder(const CString& folder)
{
    WriteProfileString(Places().LogConfigPath(), "Creation", "Saveto", folder);
}

CString WithExtension(const CString& path, const CString& extension)
{
    // With ".avi", "film.AVI" stays as it is, while "film.v2" becomes "film.v2.avi".
    return _stricmp(GetFileExtension(path).c_str(), extension.c_str()) == 0 ? path : path + extension;
}

bool CheckNotASource(const ProjectContent& content, const CString& path)
{
    const std::optional<bool> isSource =
        AskWithCancel(DiskMessage, [=] { return IsSourceFile(content, path); });
    // A missing answer also refuses the path, but without this message.
    if (isSource == true) AfxMessageBox(SourceFileMessage + path);
    return isSource == false;
}

bool MayReplace(const CString& path)
{
    const auto answer = AskWithCancel(DiskMessage, [=] {
        return std::pair{FileExists(path), IsFolder(path)};
    });
    // A new file needs no question. Without an answer, this returns false.
    if (!answer || !answer->first) return answer.has_value();
    const char* const consequence =
        answer->second ? "\nThe other files in this folder are kept." : "\nThis file will be replaced.";
    return AfxMessageBox(LoadText(IDS_FILE_EXISTS) + "\n" + path + consequence, MB_YESNO | MB_DEFBUTTON2) ==
           IDYES;
}
