/*
 * Starts an executable as a separate process, finds its window and waits for its exit code. If the
 * start fails, the handle stays empty and the id 0, so the waiting methods return null and -1. The
 * window search passes a Search through EnumWindows to the callback, which stops at the first
 * match.
 */
#include "tests/e2e/program.h"

#include "framework/wide.h"
#include "tests/support/folder.h"
#include "tests/support/waiting.h"

namespace {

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
    // "C:\tool.exe" stays as it is, while "Recorder\tool.exe" gets the product's folder in front.
    const CString file = path.find(':') == CString::npos ? ProductFolder() + "\\" + path : path;
    // CreateProcessW may write to the command line, so it needs a buffer of its own.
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
    WaitUntil("a window of the program, or its end", [&] {
        const bool hasEnded = !IsRunning();
        EnumWindows(Look, LPARAM(&search));
        return hasEnded || search.found;
    });
    return search.found;
}

int Program::WaitForEnd() const
{
    DWORD code = DWORD(-1);
    // For a process that still runs, GetExitCodeProcess would report 259 (STILL_ACTIVE), so the
    // code is read after a successful wait.
    if (process && WaitUntil("the program's end", [this] { return !IsRunning(); }))
        GetExitCodeProcess(process, &code);
    return int(code);
}
