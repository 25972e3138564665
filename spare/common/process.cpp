#include "spare/common/process.h"

#include <tlhelp32.h>
#include <vector>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/waiting.h"
#include "framework/handles.h"
#include "framework/thread.h"
#include "framework/wide.h"

static std::vector<DWORD> ProcessIdsByName(std::string_view name)
{
    const std::wstring wanted = Wide(name);
    std::vector<DWORD> ids;
    const CHandle snapshot(CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0));
    PROCESSENTRY32W entry{sizeof entry};
    for (BOOL more = Process32FirstW(snapshot, &entry); more; more = Process32NextW(snapshot, &entry)) {
        // Processes that have ended stay in the list while another program has a handle to them.
        if (entry.cntThreads == 0) continue;
        const wchar_t* const folderEnd = std::wcsrchr(entry.szExeFile, L'\\');
        const wchar_t* const file = folderEnd ? folderEnd + 1 : entry.szExeFile;
        if (CompareStringOrdinal(file, -1, wanted.c_str(), -1, TRUE) == CSTR_EQUAL)
            ids.push_back(entry.th32ProcessID);
    }
    return ids;
}

DWORD FindProcessIdByName(std::string_view name)
{
    const std::vector<DWORD> ids = ProcessIdsByName(name);
    return ids.empty() ? 0 : ids.front();
}

bool IsProcessRunning(std::string_view name)
{
    return FindProcessIdByName(name) != 0;
}

bool IsAnotherInstanceRunning(std::string_view name)
{
    return ProcessIdsByName(name).size() > 1;
}

bool WaitForProcessExit(std::string_view name, DWORD milliseconds)
{
    // If this process ends, the next one is searched.
    CHandle process;
    const auto noneRuns = [&] {
        if (process && WaitForSingleObject(process, 0) == WAIT_TIMEOUT) return false;
        const DWORD id = FindProcessIdByName(name);
        process.Reset(id ? OpenProcess(SYNCHRONIZE, FALSE, id) : nullptr);
        return id == 0;
    };
    return WaitWithMessages(noneRuns, milliseconds ? milliseconds : INFINITE);
}

bool TerminateProcessById(DWORD id)
{
    const CHandle process(id ? OpenProcess(PROCESS_TERMINATE, FALSE, id) : nullptr);
    return process && TerminateProcess(process, 1);
}

void KillProcessesByName(std::string_view name)
{
    for (const DWORD id : ProcessIdsByName(name)) TerminateProcessById(id);
}

DWORD FindHungWindowProcess(std::string_view title, DWORD milliseconds)
{
    const HWND window = FindWindowW(nullptr, Wide(title).c_str());
    if (!window) return 0;
    bool answers = false;
    const CThread question([&](std::stop_token) {
        DWORD_PTR result;
        answers = SendMessageTimeoutW(window, WM_NULL, 0, 0, SMTO_BLOCK, milliseconds, &result);
    });
    WaitForHandleWithMessages(question.Handle());
    DWORD process = 0;
    if (!answers) GetWindowThreadProcessId(window, &process);
    return process;
}

CString GetLoadedModulePath(std::string_view name)
{
    const HMODULE module = GetModuleHandleW(Wide(name).c_str());
    wchar_t path[32768];
    return module ? Narrow({path, GetModuleFileNameW(module, path, 32768)}) : CString();
}

bool WaitForFile(std::string_view path)
{
    return WaitWithMessages([=] { return FileExists(path); }, 20000);
}

bool WaitForFileSize(std::string_view path, uint64_t bytes, DWORD milliseconds)
{
    return WaitWithMessages([=] { return FileExists(path) && uint64_t(GetFileSizeByName(path)) >= bytes; },
                            milliseconds);
}

int GetWindowsVersionKind()
{
    OSVERSIONINFOW version{sizeof version};
    if (!GetVersionExW(&version) || version.dwMajorVersion != 5 || version.dwMinorVersion > 1) return -1;
    return int(version.dwMinorVersion);
}
