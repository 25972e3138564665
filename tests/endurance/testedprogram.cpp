/*
 * Starts a program, finds its windows among all top-level windows, clears away what random input
 * has opened, and tells whether the program survived. ReturnToStart either closes the dialogs and
 * calls Restore, or ends the program and gets a new one from Start. Survived ends a program that
 * has a fault, and the next ReturnToStart replaces it. Meanwhile a thread sends WM_NULL to the
 * program and keeps the longest answer time, which it shares with the test through atomic members.
 * Faults are collected as text and fail the test only in the destructor.
 */
#include "tests/endurance/testedprogram.h"

#include <gtest/gtest.h>

#include <cstdio>

#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

constexpr UINT Timeout = 30'000;

bool IsTip(HWND window)
{
    return ClassOf(window) == "tooltips_class32";
}

bool IsMenuWindow(HWND window)
{
    return ClassOf(window) == "#32768";
}

Windows TopWindows()
{
    Windows all;
    for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT))
        if (IsWindowVisible(window) && !IsTip(window)) all.push_back(window);
    return all;
}

// The dialogs of our programs don't have the standard frame.
bool IsCommonDialog(HWND window)
{
    // WS_CAPTION consists of two bits, so a window with only one of them must not pass.
    return ClassOf(window) == "#32770" && (GetWindowLongW(window, GWL_STYLE) & WS_CAPTION) == WS_CAPTION;
}

// Returns the crash reports that any of our programs has written since the last call.
CString TakeCrashReports()
{
    wchar_t folder[MAX_PATH] = {};
    GetTempPathW(MAX_PATH, folder);
    CString reports;
    for (const CString& name : ListFilesInFolder(Narrow(folder))) {
        if (!name.ends_with(".crash.txt")) continue;
        Sleep(3000); // the report may not be complete yet
        reports += name + ReadWholeFile(Narrow(folder) + name).value_or("");
        // Deleted, so that the next call finds only new reports.
        DeleteFileW(WidePath(Narrow(folder) + name).c_str());
    }
    return reports;
}

} // namespace

Windows Inside(HWND window)
{
    Windows all;
    // For a null window, GetTopWindow would return a window of the desktop, so the result stays
    // empty instead.
    for (HWND child = window ? GetTopWindow(window) : nullptr; child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        all.push_back(child);
        std::ranges::copy(Inside(child), std::back_inserter(all));
    }
    return all;
}

CString ClassOf(HWND window)
{
    wchar_t name[64] = {};
    GetClassNameW(window, name, int(std::size(name)));
    return Narrow(name);
}

CRect PlaceOf(HWND window)
{
    CRect place;
    GetWindowRect(window, &place);
    return place;
}

LRESULT Ask(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    // Stays 0 if no answer comes in time, so a caller can't tell that from a real 0.
    DWORD_PTR answer = 0;
    SendMessageTimeoutW(window, message, wParam, lParam, SMTO_NORMAL, Timeout, &answer);
    return LRESULT(answer);
}

TestedProgram::TestedProgram()
    : desktop(TopWindows()), meter([this](const std::stop_token& stop) { MeasureAnswers(stop); })
{
    onCoveredTarget = [this] { CloseOtherPrograms(); };
}

TestedProgram::~TestedProgram()
{
    onCoveredTarget = nullptr;
    meter = {};
    NoteSlowest("the rest of the test");
    std::printf("The longest time that a window took to answer: %llu ms, during %s.\n", slowestOfAll,
                slowestAction.c_str());
    if (!faults.empty()) ADD_FAILURE() << faults;
}

// All windows of a program belong to one thread, so one of them answers for all.
void TestedProgram::MeasureAnswers(const std::stop_token& stop)
{
    const auto isOurs = [this](HWND window) {
        DWORD owner = 0;
        GetWindowThreadProcessId(window, &owner);
        // Before the first start, processId is 0, as is the owner of a window that has just gone,
        // so 0 must not count as a match.
        return owner && owner == processId;
    };
    for (; !stop.stop_requested(); Sleep(20)) {
        const Windows all = TopWindows();
        const auto window = std::ranges::find_if(all, isOurs);
        if (window == all.end()) continue;
        const ULONGLONG asked = GetTickCount64();
        Ask(*window, WM_NULL, 0, 0);
        slowest = std::max<ULONGLONG>(slowest, GetTickCount64() - asked);
    }
}

void TestedProgram::NoteSlowest(const CString& action)
{
    // Reads and clears in one step. After 40, 70 and 70 ms, the action of the first 70 remains.
    const ULONGLONG time = slowest.exchange(0);
    if (time <= slowestOfAll) return;
    slowestOfAll = time;
    slowestAction = action;
}

bool TestedProgram::Owns(HWND window) const
{
    DWORD owner = 0;
    GetWindowThreadProcessId(window, &owner);
    return program && owner == program->Id();
}

HWND TestedProgram::Front() const
{
    Windows open = TopWindows();
    // Leaves out an owner that a modal dialog has disabled, and windows that let the mouse
    // through.
    std::erase_if(open, [this](HWND window) {
        return !Owns(window) || !IsWindowEnabled(window) || IsMenuWindow(window) || IsCommonDialog(window) ||
               (GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_TRANSPARENT);
    });
    if (open.size() > 1) std::erase(open, MainWindow()); // it may stay above the other windows
    return open.empty() ? nullptr : open.front();
}

Windows TestedProgram::Menus()
{
    Windows menus = TopWindows();
    std::erase_if(menus, std::not_fn(IsMenuWindow));
    // A submenu opens above its parent, so the Z order runs from the last menu to the first.
    std::ranges::reverse(menus);
    return menus;
}

bool TestedProgram::CloseForeignWindows() const
{
    return CloseWindows([this](HWND window) { return !Owns(window) || IsCommonDialog(window); });
}

void TestedProgram::CloseOtherPrograms() const
{
    CloseWindows([this](HWND window) { return !Owns(window); });
}

bool TestedProgram::CloseWindows(const std::function<bool(HWND)>& isForeign) const
{
    bool found = false;
    for (const HWND window : TopWindows()) {
        if (std::ranges::count(desktop, window) || IsMenuWindow(window) || !isForeign(window)) continue;
        found = true;
        // Waits until a file dialog has closed, because Wine frees its memory twice if it is closed twice.
        // That crashed the program later, at any place.
        if (IsWindowEnabled(window)) Ask(window, WM_CLOSE, 0, 0);
    }
    return found;
}

bool TestedProgram::Survived(const CString& what)
{
    bool answers = true;
    // Stops at the first window without an answer, because each further one could take 30 seconds
    // too. A window that is destroyed meanwhile gives another error and isn't a hang.
    for (const HWND window : TopWindows())
        if (answers && Owns(window))
            answers = SendMessageTimeoutW(window, WM_NULL, 0, 0, SMTO_NORMAL, Timeout, nullptr) ||
                      GetLastError() != ERROR_TIMEOUT;
    NoteSlowest(what);
    CString fault = TakeCrashReports(); // after a crash, only its message box answers
    if (fault.empty() && !answers) fault = "It hangs.";
    // An end with 0 is no fault; ReturnToStart then finds no running program and starts one.
    if (fault.empty() && program && !IsRunning() && program->WaitForEnd() != 0)
        fault = Format("It ended with %d.", program->WaitForEnd());
    if (fault.empty()) return true;
    const CString picture = Format("endurance-%lu", GetTickCount());
    TakePicture(GetDesktopWindow(), picture.c_str());
    faults += "After " + what + " (" + picture + "): " + fault + "\n";
    program.reset();
    return false;
}

// Closing a window may open another one, so the main window must stay in front for a while.
bool TestedProgram::CloseDialogs()
{
    // Only three quiet rounds in a row count, as any other round sets quiet back to 0.
    for (int round = 0, quiet = 0; round < 60 && IsRunning(); ++round, PumpMessages(100)) {
        const HWND front = Front();
        const bool othersWereOpen = CloseForeignWindows();
        if (IsIconic(MainWindow())) {
            PostMessageW(MainWindow(), WM_SYSCOMMAND, SC_RESTORE, 0);
        } else if (!Menus().empty()) {
            PressKey(VK_ESCAPE);
        } else if (front == MainWindow() && !othersWereOpen) {
            if (++quiet == 3) return true;
            continue;
        } else if (front && !othersWereOpen) {
            // Posted, not sent, because the window may ask a question before it closes, and a
            // later round has to close that too.
            PostMessageW(front, WM_CLOSE, 0, 0);
        }
        quiet = 0;
    }
    return false;
}

void TestedProgram::ReturnToStart()
{
    // On the first call there is no program yet, so CloseDialogs returns false and Restore isn't
    // called.
    if (CloseDialogs() && Restore()) return;
    Survived("closing its dialogs");
    program.reset();
    // Without a program, Owns is false for every window, so all that weren't there at the
    // beginning are closed, except menus.
    for (int round = 0; round < 50 && CloseForeignWindows(); ++round) PumpMessages(100);
    program = Start();
    processId = program->Id();
}
