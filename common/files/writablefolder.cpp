#include "common/files/writablefolder.h"

#include <windows.h>
#include <shlobj.h>

#include "framework/wide.h"

bool TakesFiles(const CString& folder)
{
    const CString trial = folder + "\\~" + std::to_string(GetCurrentProcessId()) + ".tmp";
    const HANDLE file = CreateFileW(WidePath(trial).c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS,
                                    FILE_ATTRIBUTE_TEMPORARY | FILE_FLAG_DELETE_ON_CLOSE, nullptr);
    return file != INVALID_HANDLE_VALUE && CloseHandle(file);
}

CString FindWritableFolder(const CString& programFolder, const CString& name)
{
    wchar_t data[MAX_PATH];
    if (TakesFiles(programFolder) ||
        FAILED(SHGetFolderPathW(nullptr, CSIDL_LOCAL_APPDATA | CSIDL_FLAG_CREATE, nullptr, 0, data)))
        return programFolder;
    const CString folder = Narrow(data) + "\\Vestrel\\" + name;
    SHCreateDirectoryExW(nullptr, Wide(folder).c_str(), nullptr);
    return folder;
}
