#include "common/files/drives.h"

#include <algorithm>

#include "framework/wide.h"

static UINT TypeOfDrive(char letter)
{
    return GetDriveTypeW(Wide(Format("%c:\\", letter)).c_str());
}

CString ListDriveLetters(std::initializer_list<UINT> types)
{
    CString letters;
    for (DWORD drives = GetLogicalDrives(), i = 0; i < 26; ++i) {
        const char letter = char('A' + i);
        if (drives >> i & 1 && std::ranges::count(types, TypeOfDrive(letter))) letters += letter;
    }
    return letters;
}

CStringArray ListDrives()
{
    CStringArray drives;
    for (char letter : ListDriveLetters({DRIVE_CDROM})) drives.push_back(Format("%c:\\    ", letter));
    return drives;
}

bool IsDriveOfType(std::string_view path, UINT type)
{
    CString root(path.substr(0, 3));
    if (!root.ends_with('\\')) root += '\\';
    return GetDriveTypeW(Wide(root).c_str()) == type;
}

std::optional<float> GetDiskFreeMB(std::string_view folder)
{
    ULARGE_INTEGER free; // for this user, whose space may be limited
    // The name of a network folder needs a backslash at the end.
    const CString closed = CString(folder) + (folder.ends_with('\\') ? "" : "\\");
    if (!GetDiskFreeSpaceExW(WidePath(closed).c_str(), &free, nullptr, nullptr)) return {};
    return float(double(free.QuadPart) / (1 << 20));
}

int64_t LargestFileIn(std::string_view folder)
{
    const std::wstring path = WidePath(CString(folder) + "\\");
    wchar_t root[MAX_PATH] = {}, system[MAX_PATH] = {};
    return GetVolumePathNameW(path.c_str(), root, MAX_PATH) &&
                   GetVolumeInformationW(root, nullptr, 0, nullptr, nullptr, nullptr, system, MAX_PATH) &&
                   std::wstring_view(system).starts_with(L"FAT")
               ? UINT32_MAX
               : INT64_MAX;
}
