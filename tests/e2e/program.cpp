#include "tests/e2e/program.h"

#include "framework/wide.h"
#include "tests/support/folder.h"

namespace {

constexpr DWORD Timeout = 10'000;

struct Search
{
    DWORD process;
    CString title;
    HWND found = nullptr;
};

BOOL CALLBACK Look(HWND window, LPARAM parameter)
{
    Search& search = *reinterpret_cast<Search*>(parameter);
    DWORD owner = 0;
    GetWindowThreadProcessId(window, &owner);
    wchar_t title[256] = {};
    GetWindowTextW(window, title, 256);
    if (owner != search.process || !IsWindowVisible(window) || !Narrow(title).starts_with(search.title))
        return TRUE;
    search.found = window;
    return FALSE;
}

} // namespace

CString ProductFolder()
{
    return NamedFolder(L"APP_FOLDER");
}

Program::Program(const CString& path, const CString& arguments)
{
    const CString file = path.find(':') == CString::npos ? ProductFolder() + "\\" + path : path;
    std::wstring command = Wide("\"" + file + "\" " + arguments);
    STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION started{};
    if (!CreateProcessW(nullptr, command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                        &started))
        return;
    process.Reset(started.hProcess);
    CloseHandle(started.hThread);
    id = started.dwProcessId;
}

Program::~Program()
{
    if (process && WaitForSingleObject(process, 0) == WAIT_TIMEOUT) TerminateProcess(process, 1);
}

HWND Program::WaitForWindow(const CString& title) const
{
    Search search{id, title};
    for (DWORD waited = 0; process && !search.found && waited < Timeout; waited += 50) {
        EnumWindows(Look, LPARAM(&search));
        if (!search.found && WaitForSingleObject(process, 50) != WAIT_TIMEOUT) break;
    }
    return search.found;
}

int Program::WaitForEnd() const
{
    DWORD code = 0;
    if (!process || WaitForSingleObject(process, Timeout) != WAIT_OBJECT_0) return -1;
    GetExitCodeProcess(process, &code);
    return int(code);
}
