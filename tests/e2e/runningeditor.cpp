/*
 * Copies the product into a folder of its own, starts the editor from there and operates it
 * through window messages and input. Waits for a window or control go through Search, which walks
 * the visible windows until one fits. The main window that the constructor finds is what the later
 * steps click, send commands to and compare owners with. A step that ends a dialog keeps its
 * handle and returns once it has disappeared, so that steps can follow each other directly.
 */
#include "tests/e2e/runningeditor.h"

#include <gtest/gtest.h>
#include <windows.h>
#include <psapi.h>

#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "editor/app/resource.h"
#include "editor/panels/resource.h"
#include "framework/wide.h"
#include "spare/common/process.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

constexpr int FileNameBox = 1148; // in the file dialogs of Windows

void Install(const CString& from, const CString& to)
{
    CreateDirectoryW(WidePath(to).c_str(), nullptr);
    for (const CString& name : ListFilesInFolder(from)) {
        const std::wstring source = WidePath(from + "\\" + name), target = WidePath(to + "\\" + name);
        // These files never change, so a link is enough.
        const bool isLarge = name.ends_with(".dll") || name.ends_with(".exe");
        // A hard link works only within one volume, so a failed link falls back to a copy. Smaller
        // files are copied at once, because writing through a link would change the product's own
        // file.
        if (!isLarge || !CreateHardLinkW(target.c_str(), source.c_str(), nullptr))
            CopyFileW(source.c_str(), target.c_str(), TRUE);
    }
    for (const CString& name : ListSubfolders(from)) Install(from + "\\" + name, to + "\\" + name);
}

// Returns the first visible window for which the function returns true, at any depth below the parent.
// Without a parent, searches the top-level windows.
HWND Search(HWND parent, const std::function<bool(HWND)>& fits)
{
    for (HWND child = GetTopWindow(parent); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        if (fits(child)) return child;
        if (const HWND inner = parent ? Search(child, fits) : nullptr) return inner;
    }
    return nullptr;
}

HWND WaitForFitting(const CString& what, HWND parent, const std::function<bool(HWND)>& fits)
{
    HWND found = nullptr;
    // The condition keeps its last result, so the handle returned is the one that ended the wait.
    WaitUntil(what, [&] { return (found = Search(parent, fits)) != nullptr; });
    return found;
}

void TypeFileName(HWND dialog, const CString& text)
{
    SendMessageW(WaitForControl(dialog, FileNameBox), WM_SETTEXT, 0, LPARAM(Wide(text).c_str()));
}

void WaitForEndOf(HWND dialog)
{
    WaitUntil("the dialog's end", [=] { return !IsWindowVisible(dialog); });
}

} // namespace

Installation::Installation() : path(folder.path + "\\Vestrel Программа")
{
    Install(ProductFolder(), path);
    // These are created by the first start, but tests change some settings before.
    for (const CString& name : {path + "\\LogConfig", path + "\\Recorder\\init"})
        CopyFileW(WidePath(name + ".default.txt").c_str(), WidePath(name + ".dat").c_str(), TRUE);
}

// Finds the programs by name, so it also ends those that were not started from this copy. Windows
// does not delete the file of a running program, so the wait has to come before the folder member
// is destroyed.
Installation::~Installation()
{
    for (const char* const program : {"VtrlPro.exe", "Vestrel.exe", "Previewer.exe"}) {
        KillProcessesByName(program);
        WaitForProcessExit(program, 10'000);
    }
}

HWND WaitForTitle(const CString& beginning)
{
    return WaitForFitting("the window " + beginning, nullptr,
                          [&](HWND window) { return WindowText(window).starts_with(beginning); });
}

HWND WaitForControl(HWND window, int id)
{
    return WaitForFitting(Format("control %d", id), window, [=](HWND control) {
        // A modal dialog disables its owner but not the owner's controls, so both are checked.
        return GetDlgCtrlID(control) == id && IsWindowEnabled(control) && IsWindowEnabled(window);
    });
}

bool ShowsControls(HWND window)
{
    return Search(window, [](HWND) { return true; }) != nullptr;
}

void Press(HWND window, int id)
{
    if (const HWND control = WaitForControl(window, id)) Click(control);
}

void ExpectModest(const Program& program, HWND window, int seconds)
{
    constexpr int mostMegabytes = 1500;
    int megabytes = 0;
    for (const ULONGLONG end = GetTickCount64() + seconds * 1000; program.IsRunning(); Sleep(20)) {
        PROCESS_MEMORY_COUNTERS memory{sizeof memory};
        GetProcessMemoryInfo(program.Handle(), &memory, sizeof memory);
        // The peak counts from the program's start, so a spike between two looks is not missed.
        // The shift turns bytes into megabytes: 1,610,612,736 becomes 1536, which is over the
        // limit.
        megabytes = std::max(megabytes, int(memory.PeakWorkingSetSize >> 20));
        if (megabytes > mostMegabytes) TerminateProcess(program.Handle(), 1);
        if (GetTickCount64() > end) break;
    }
    EXPECT_LT(megabytes, mostMegabytes);
    ASSERT_TRUE(program.IsRunning());
    // WM_NULL does nothing, but the call succeeds only if the window's thread handles messages
    // within five seconds.
    EXPECT_TRUE(SendMessageTimeoutW(window, WM_NULL, 0, 0, SMTO_NORMAL, 5000, nullptr));
    testing::Test::RecordProperty("megabytes", megabytes);
}

RunningEditor::RunningEditor(const Installation& product, bool saysFirst)
    : Program(product.path + "\\VtrlPro.exe")
{
    const auto isMessage = [](HWND other) { return GetDlgItem(other, IDC_MESSAGE_FIRST) != nullptr; };
    // Calls the global function, because the member would use the main window, which is still null
    // here.
    if (saysFirst) ::Press(WaitForFitting("a message", nullptr, isMessage), IDC_MESSAGE_FIRST);
    window = WaitForTitle("Untitled");
}

// Follows the chain of owners up to the main window, so a message above another dialog is found
// too. The covered dialog is disabled then and does not fit. The main window must be disabled,
// which tells a modal dialog from other windows that it owns.
HWND RunningEditor::Dialog() const
{
    return WaitForFitting("a dialog", nullptr, [this](HWND other) {
        const bool isTip = GetWindowLongPtrW(other, GWL_EXSTYLE) & WS_EX_TOOLWINDOW;
        return other != window && GetAncestor(other, GA_ROOTOWNER) == window && IsWindowEnabled(other) &&
               !IsWindowEnabled(window) && !isTip && ShowsControls(other) &&
               !GetDlgItem(other, IDC_PROGRESS_BAR); // is shown while a disk is slow
    });
}

void RunningEditor::Command(int command) const
{
    WaitUntil("the editor to take input", [this] { return IsWindowEnabled(window); });
    // Posted, because a command that opens a modal dialog would otherwise not return before the
    // dialog is closed.
    PostMessageW(window, WM_COMMAND, WPARAM(command), 0);
}

void RunningEditor::Answer(int buttonId) const
{
    const HWND dialog = Dialog();
    ::Press(dialog, buttonId);
    WaitForEndOf(dialog);
}

void RunningEditor::ChooseFile(const CString& text) const
{
    const HWND dialog = Dialog();
    TypeFileName(dialog, text);
    PostMessageW(dialog, WM_COMMAND, IDOK, 0);
    WaitForEndOf(dialog);
}

void RunningEditor::Import(const CStringArray& paths) const
{
    Press(ID_IMPORT_MEDIA);
    const HWND dialog = Dialog();
    TypeFileName(dialog, GetFolderOfPath(paths.front()));
    // Sent, not posted, so the dialog has handled the folder before the names are typed into the
    // same box.
    SendMessageW(dialog, WM_COMMAND, IDOK, 0); // opens the folder
    CString names;
    for (const CString& path : paths) names += "\"" + GetFileNameOfPath(path) + "\" ";
    ChooseFile(names);
}

CString RunningEditor::SaveAs(const CString& folder, const CString& name) const
{
    Command(ID_SAVE_PROJECT_AS);
    ChooseFile(folder + "\\" + name + ".umproj");
    WaitForTitle(name + " - ");
    // The project gets a folder of its own: for "C:\t" and "Lesson", the file is
    // C:\t\Lesson\Lesson.umproj, although C:\t\Lesson.umproj was typed.
    return folder + "\\" + name + "\\" + name + ".umproj";
}

int RunningEditor::Exit() const
{
    Press(ID_EXIT);
    Answer(IDC_MESSAGE_FIRST);
    return WaitForEnd();
}
