#include "common/files/writablefolder.h"

#include <windows.h>
#include <shlobj.h>

#include "common/files/paths.h"
#include "framework/filedraft.h"
#include "framework/wide.h"

bool TakesFiles(const CString& folder)
{
    const CString trial = folder + "\\~" + std::to_string(GetCurrentProcessId()) + ".tmp";
    const HANDLE file = CreateFileW(WidePath(trial).c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS,
                                    FILE_ATTRIBUTE_TEMPORARY | FILE_FLAG_DELETE_ON_CLOSE, nullptr);
    return file != INVALID_HANDLE_VALUE && CloseHandle(file);
}

static CString PathOfPlace(int place, int flag = CSIDL_FLAG_CREATE)
{
    wchar_t path[MAX_PATH];
    return SHGetFolderPathW(nullptr, place | flag, nullptr, 0, path) == S_OK ? Narrow(path) : "";
}

static bool IsIn(const CString& path, int place)
{
    const CString parent = PathOfPlace(place);
    return !parent.empty() && !_strnicmp((path + "\\").c_str(), (parent + "\\").c_str(), parent.size() + 1);
}

CString FindWritableFolder(const CString& programFolder, const CString& name)
{
    const bool isOwn = !IsIn(programFolder, CSIDL_PROGRAM_FILES) &&
                       !IsIn(programFolder, CSIDL_PROGRAM_FILESX86) && TakesFiles(programFolder);
    const CString data = isOwn ? "" : PathOfPlace(CSIDL_LOCAL_APPDATA);
    if (data.empty()) return programFolder;
    const CString folder = data + "\\Vestrel\\" + name;
    SHCreateDirectoryExW(nullptr, Wide(folder).c_str(), nullptr);
    return folder;
}

CString FolderForUser(int place)
{
    const CString parent = PathOfPlace(place, CSIDL_FLAG_DONT_VERIFY);
    return parent.empty() ? "" : parent + "\\Vestrel";
}

CString MakeFolderForUser(int place)
{
    const CString parent = PathOfPlace(place), folder = parent + "\\Vestrel";
    if (parent.empty()) return {};
    CreateDirectoryW(WidePath(folder).c_str(), nullptr);
    return TakesFiles(folder) ? folder : "";
}

bool IsLentByWindows(const CString& path)
{
    return IsIn(path, CSIDL_INTERNET_CACHE);
}

CString KeepLentFile(const CString& path)
{
    // The videos may be on another disk, which is full or not connected.
    for (const int place : {CSIDL_MYVIDEO, CSIDL_LOCAL_APPDATA}) {
        const CString folder = MakeFolderForUser(place),
                      kept = UnusedPath(folder + "\\" + GetFileNameOfPath(path));
        if (!folder.empty() &&
            MoveFileExW(WidePath(path).c_str(), WidePath(kept).c_str(), MOVEFILE_COPY_ALLOWED))
            return kept;
    }
    return path;
}
