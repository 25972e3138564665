/*
 * Starts Notepad and controls its main window from outside. Another process handles such requests
 * in its own time, so the constructor, Activate and Move wait until the result can be seen.
 */
#include "tests/support/otherwindow.h"

#include "common/system/process.h"
#include "framework/wide.h"
#include "tests/support/waiting.h"

static HWND FindWindowOf(DWORD process)
{
    for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT)) {
        DWORD owner = 0;
        GetWindowThreadProcessId(window, &owner);
        // Hidden windows and those with an owner, such as dialogs, are skipped, so the main window
        // remains.
        if (owner == process && IsWindowVisible(window) && !GetWindow(window, GW_OWNER)) return window;
    }
    return nullptr;
}

OtherWindow::OtherWindow(const CRect& place)
{
    wchar_t system[MAX_PATH] = {};
    GetSystemDirectoryW(system, MAX_PATH);
    process = LaunchProgram(Narrow(system) + "\\notepad.exe");
    // The process exists before it has shown its window, so the search is repeated.
    WaitUntil("another program", [&] { return (window = FindWindowOf(GetProcessId(process))) != nullptr; });
    Move(place);
}

OtherWindow::~OtherWindow()
{
    TerminateProcess(process, 0);
    WaitForSingleObject(process, 10'000);
}

void OtherWindow::Activate() const
{
    SetForegroundWindow(window);
    WaitUntil("the keyboard in another program", [&] { return GetForegroundWindow() == window; });
}

void OtherWindow::Move(const CRect& place) const
{
    // The window goes to the top, but the keyboard stays where it is.
    SetWindowPos(window, HWND_TOP, place.left, place.top, place.Width(), place.Height(), SWP_NOACTIVATE);
    WaitUntil("another program to move", [&] {
        CRect now;
        GetWindowRect(window, &now);
        return now == place;
    });
}
