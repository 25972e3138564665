#include "common/files/paths.h"

#include <windows.h>
#include <shlwapi.h>

#include <optional>

#include "common/files/diskplace.h"
#include "framework/file.h"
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
    // FindFirstFile doesn't find the root of a drive or a network share.
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY;
}

static std::wstring FullPath(std::string_view path)
{
    const std::wstring wide = WidePath(path);
    std::wstring full(GetFullPathNameW(wide.c_str(), 0, nullptr, nullptr), L'\0');
    full.resize(GetFullPathNameW(wide.c_str(), DWORD(full.size()), full.data(), nullptr));
    return full;
}

static constexpr DWORD ShareAll = FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE;

static std::optional<DiskPlace> DiskPlaceOf(const CHandle& file)
{
    BY_HANDLE_FILE_INFORMATION facts;
    if (!file || !GetFileInformationByHandle(file, &facts)) return {};
    const uint64_t number = uint64_t(facts.nFileIndexHigh) << 32 | facts.nFileIndexLow;
    if (!number) return {};
    return DiskPlace{facts.dwVolumeSerialNumber, number};
}

std::optional<DiskPlace> FindDiskPlace(std::string_view path)
{
    return DiskPlaceOf(OpenFileHandle(path, 0, ShareAll, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS));
}

CString PathOf(const DiskPlace& place, std::string_view folder)
{
    const CHandle disk = OpenFileHandle(folder, 0, ShareAll, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS);
    FILE_ID_DESCRIPTOR id{sizeof id, FileIdType};
    id.FileId.QuadPart = int64_t(place.number);
    const CHandle file(disk ? OpenFileById(disk, &id, 0, ShareAll, nullptr, FILE_FLAG_BACKUP_SEMANTICS)
                            : INVALID_HANDLE_VALUE);
    if (DiskPlaceOf(file) != place) return {};
    std::wstring wide(GetFinalPathNameByHandleW(file, nullptr, 0, 0), L'\0');
    wide.resize(GetFinalPathNameByHandleW(file, wide.data(), DWORD(wide.size()), 0));
    CString path = Narrow(wide);
    for (const auto& [prefix, plain] : {std::pair("\\\\?\\UNC\\", "\\\\"), {"\\\\?\\", ""}})
        if (path.starts_with(prefix)) path.replace(0, strlen(prefix), plain);
    return StrStrIW(wide.c_str(), L"\\$Recycle.Bin\\") ? "" : path;
}

bool IsSameFile(std::string_view one, std::string_view other)
{
    if (one.empty() || other.empty()) return false;
    const std::wstring first = FullPath(one), second = FullPath(other);
    if (CompareStringOrdinal(first.c_str(), -1, second.c_str(), -1, TRUE) == CSTR_EQUAL) return true;
    const auto place = FindDiskPlace(one);
    return place && place == FindDiskPlace(other);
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

bool HasExtension(std::string_view path, const CString& extension)
{
    return !_stricmp(GetFileExtension(path).c_str(), extension.c_str());
}
