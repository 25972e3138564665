#include "common/files/unpacked.h"

#include <windows.h>
#include <algorithm>

#include "common/files/paths.h"

bool RequireUnpacked(std::initializer_list<const char*> folders, const wchar_t* programName)
{
    const CString program = GetModuleFolder();
    if (std::ranges::any_of(folders, [&](const char* name) { return IsFolder(program + "\\" + name); }))
        return true;
    MessageBoxW(nullptr,
                L"The files that belong to the program are missing. If you have started it from within a ZIP "
                L"file, unpack the whole folder first.",
                programName, MB_OK | MB_ICONWARNING);
    return false;
}
