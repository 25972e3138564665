#include "common/files/explorer.h"

#include <windows.h>
#include <shellapi.h>
#include <shlobj.h>

#include "common/files/paths.h"
#include "framework/wide.h"

namespace {

// Explorer splits its command line at commas outside quotes, and has no escape characters.
bool RunExplorer(const char* options, const CString& path)
{
    if (path.find('"') != path.npos) return false;
    wchar_t program[MAX_PATH];
    GetWindowsDirectoryW(program, MAX_PATH);
    const std::wstring file = program + std::wstring(L"\\explorer.exe");
    const std::wstring parameters = Wide(options + ('"' + path + '"'));
    SHELLEXECUTEINFOW start{sizeof start};
    start.fMask = SEE_MASK_FLAG_NO_UI | SEE_MASK_NOASYNC; // the thread may end immediately afterwards
    start.lpFile = file.c_str();
    start.lpParameters = parameters.c_str();
    start.nShow = SW_SHOW;
    return ShellExecuteExW(&start);
}

} // namespace

std::function<bool(const char*, const CString&)> StartExplorer = RunExplorer;

CString PreferVirtualStore(std::string_view path)
{
    constexpr size_t drive = 3; // "C:\"
    PWSTR data = nullptr;
    CString copy;
    if (path.size() > drive && SUCCEEDED(SHGetKnownFolderPath(FOLDERID_LocalAppData, 0, nullptr, &data)))
        copy = Narrow(data) + "\\VirtualStore\\" + CString(path.substr(drive));
    CoTaskMemFree(data);
    return !copy.empty() && FileExists(copy) ? copy : CString(path);
}

bool OpenFolderInExplorer(std::string_view folder, const std::stop_token& stop)
{
    const CString shown = PreferVirtualStore(folder);
    return !stop.stop_requested() && StartExplorer("", shown);
}

bool OpenFolderSelectFile(std::string_view path, const std::stop_token& stop)
{
    const CString shown = PreferVirtualStore(path);
    return FileExists(shown) && !stop.stop_requested() && StartExplorer("/e,/select,", shown);
}
