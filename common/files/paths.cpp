#include "common/files/paths.h"

#include <windows.h>

#include "framework/wide.h"

static DWORD FirstMatch(std::string_view path)
{
    WIN32_FIND_DATAW found;
    const HANDLE search = FindFirstFileW(WidePath(path).c_str(), &found);
    if (search == INVALID_HANDLE_VALUE) return INVALID_FILE_ATTRIBUTES;
    FindClose(search);
    return found.dwFileAttributes;
}

bool FileExists(std::string_view path)
{
    const size_t colon = path.find(':');
    if (colon != path.npos && colon >= 2 && !path.starts_with("\\\\?\\")) return true;
    return FirstMatch(path) != INVALID_FILE_ATTRIBUTES;
}

bool IsFolder(std::string_view path)
{
    // No search finds the root of a drive or of a network share.
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

CString GetFileNameOfPath(std::string_view path)
{
    return CString(path.substr(path.rfind('\\') + 1)); // npos + 1 is the beginning
}

CString GetFolderOfPath(std::string_view path)
{
    return CString(path.substr(0, path.rfind('\\')));
}

CString GetFileTitleOfPath(std::string_view path)
{
    const CString name = GetFileNameOfPath(path);
    return name.substr(0, name.rfind('.'));
}

CString GetFileExtension(std::string_view path)
{
    const CString name = GetFileNameOfPath(path);
    const size_t dot = name.rfind('.');
    return dot == name.npos ? CString() : name.substr(dot);
}

CString GetParentFolder(std::string_view path)
{
    const size_t end = path.rfind('\\');
    if (end == path.npos) return {};
    if (end >= 3) return CString(path.substr(0, end));
    return FileExists(path) ? CString(path) : CString();
}

CString GetModulePath()
{
    std::wstring path(MAX_PATH, L'\0');
    for (;;) {
        const DWORD length = GetModuleFileNameW(nullptr, path.data(), DWORD(path.size()));
        if (length < path.size()) return Narrow({path.data(), length});
        path.resize(path.size() * 2);
    }
}

CString GetModuleFolder()
{
    return GetFolderOfPath(GetModulePath());
}

CString GetModuleTitle()
{
    return GetFileTitleOfPath(GetModulePath());
}

bool HasExtension(std::string_view path, const CString& extension)
{
    return !_stricmp(GetFileExtension(path).c_str(), extension.c_str());
}
