/*
 * Decides where settings, projects, recordings and films are kept, and adapts stored paths when
 * these folders move. SetFolders must run first, because it sets the folders and prepares the
 * settings that KeepResultsForUser reads and then uses to redirect results to the user's own
 * folders. Both use FollowProjects to correct the list of projects. The callers of Places share
 * one object.
 */
#include "editor/places.h"

#include <windows.h>
#include <shlobj.h>

#include "common/files/folders.h"
#include "common/files/movedfolder.h"
#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "common/files/writablefolder.h"
#include "editor/resource.h"
#include "common/files/paths.h"
#include "framework/wide.h"

// The list of projects contains full paths.
static void FollowProjects(const CString& list, const CString& formerFolder, const CString& folder)
{
    CString projects;
    for (const CString& path : ReadTextFileToArray(list, "\r\n")) {
        const CString moved = PathAfterMove(path, formerFolder, folder);
        // A path is changed only if the project exists at the new place. Otherwise the old entry
        // stays, as the file may still be there.
        projects += (projects.empty() ? "" : "\r\n") + (moved != path && FileExists(moved) ? moved : path);
    }
    // A missing or empty list isn't written, and a failed write is ignored.
    if (!projects.empty()) std::ignore = WriteTextToFile(list, projects);
}

// The settings and the list of projects must not lead to the folder of another copy.
static void FollowMove(const EditorPlaces& places, const CString& formerFolder)
{
    const auto follow = [&](const CString& path) {
        return PathAfterMove(path, formerFolder, places.writableFolder);
    };
    for (const auto& [section, key] : {std::pair{"Creation", "Saveto"}, {"AferCreation", "SoundFile"}})
        if (const CString path = ReadProfileString(places.LogConfigPath(), section, key);
            follow(path) != path)
            WriteProfileString(places.LogConfigPath(), section, key, follow(path));
    FollowProjects(places.RecentProjectsPath(), formerFolder, places.writableFolder);
}

void EditorPlaces::SetFolders(const CString& program, const CString& writable)
{
    programFolder = program;
    writableFolder = writable;
    outputFolder = writable + "\\Output";
    projectsFolder = writable + "\\Proj";
    clipFolder = writable + "\\Recordings";
    CreateDirectoryW(WidePath(TempFolder()).c_str(), nullptr);
    // Must exist before the loop below, because CopyFileW doesn't create folders.
    CreateDirectoryW(WidePath(writable + "\\Proj").c_str(), nullptr);
    // At the first start, an administrator may have used the program's folder before.
    for (const auto& [shipped, own] : {std::pair{"\\LogConfig.dat", "\\LogConfig.dat"},
                                       {"\\LogConfig.default.txt", "\\LogConfig.dat"},
                                       {"\\Proj\\lstprj.dat", "\\Proj\\lstprj.dat"}})
        CopyFileW(WidePath(program + shipped).c_str(), WidePath(writable + own).c_str(), TRUE);
    // The former folder is looked up through the settings, so they must have been copied by now.
    if (const CString former = TakeFormerFolder(LogConfigPath()); !former.empty()) FollowMove(*this, former);
    productName = ReadProfileString(LogConfigPath(), "LogConfig", "ProductName");
    if (productName.empty()) productName = PRODUCT_NAME;
}

void EditorPlaces::KeepResultsForUser()
{
    // The first start decides this. Later, there may also be results of a day when the user's folder was
    // missing.
    const auto use = [this](CString& folder, const char* key, bool isUsed, int place) {
        // Once the mark is set, later starts use the user's folder even if the old one has
        // contents again. Without the mark, a folder in use stays where it is.
        if (!ReadProfileBool(LogConfigPath(), "Place", key)) {
            if (isUsed) return;
            WriteProfileInt(LogConfigPath(), "Place", key, 1);
        }
        const CString better = MakeFolderForUser(place);
        // If the user's folder can't be made, the results stay in the writable folder for this
        // run.
        if (!better.empty()) folder = better;
    };
    use(clipFolder, "UserRecordings", false, CSIDL_MYVIDEO);
    use(outputFolder, "UserFilms", !IsFolderEmpty(outputFolder), CSIDL_MYVIDEO);
    const CString own = projectsFolder;
    use(projectsFolder, "UserProjects", !ListSubfolders(projectsFolder).empty(), CSIDL_PERSONAL);
    // The mark says that the user's folder is in use, but it couldn't be made. Its path is kept
    // separately.
    if (projectsFolder == own && ReadProfileBool(LogConfigPath(), "Place", "UserProjects"))
        missingProjectsFolder = FolderForUser(CSIDL_PERSONAL);
    // Windows may have moved the user's documents, for example to OneDrive.
    const CString former = ReadProfileString(LogConfigPath(), "Place", "Projects");
    // Nothing is recorded for the fallback folder, so the last known user's folder stays in the
    // settings.
    if (projectsFolder == own || projectsFolder == former) return;
    WriteProfileString(LogConfigPath(), "Place", "Projects", projectsFolder);
    if (!former.empty()) FollowProjects(RecentProjectsPath(), former, projectsFolder);
}

EditorPlaces& Places()
{
    // Created at the first call. The folders are filled in by SetFolders.
    static EditorPlaces places;
    return places;
}

CString EditorPlaces::NewClipPath(const CString& extension) const
{
    CreateDirectoryW(WidePath(clipFolder).c_str(), nullptr);
    const CString start = clipFolder + "\\" + NewOutputName();
    CString path = start + extension;
    // If the name is taken, tries _2, _3 and so on. The file isn't created here, so the name is
    // free until the caller writes it.
    for (int number = 2; FileExists(path); ++number) path = start + Format("_%d", number) + extension;
    return path;
}

CString NewOutputName()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    // Leading zeros give all names the same length, so they sort by time: 9:05:07 becomes 090507.
    return Format("%04d%02d%02d_%02d%02d%02d", now.wYear, now.wMonth, now.wDay, now.wHour, now.wMinute,
                  now.wSecond);
}
