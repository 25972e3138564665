// Runs the real editor in its own process. Most end-to-end tests look like this:
//
//     const Installation product;
//     RunningEditor editor(product);
//     editor.CloseWelcome();
//     editor.Import({film});
//     editor.Press(ID_ADD_TO_TIMELINE);
//
// Each step waits until it is possible. See tests/support/waiting.h.
#pragma once

#include "tests/e2e/program.h"
#include "tests/support/folder.h"
#include "tests/support/waiting.h"

// A new copy of the finished product, so that tests don't influence each other.
struct Installation
{
    Installation();
    explicit Installation(const CString& path) : path(path) {} // uses an existing copy
    Installation(const Installation&) = delete;
    // Ends the programs that a failed test has left open. The next test would use their windows.
    ~Installation();

    TestFolder folder; // tests can also use it for their own files
    CString path;
};

// These functions wait for a window of any process.
HWND WaitForTitle(const CString& beginning);
// Waits for a visible and enabled control at any depth.
HWND WaitForControl(HWND window, int id);
// Returns false for a window that only shows progress.
bool ShowsControls(HWND window);
void Press(HWND window, int id);

// Watches a program for some seconds and expects that it needs less than 1.5 GB and answers. Ends a program
// that needs more, because the whole computer would suffer.
void ExpectModest(const Program& program, HWND window, int seconds);

class RunningEditor : public Program
{
public:
    // `saysFirst`: before the main window, there is a message, which this closes.
    explicit RunningEditor(const Installation& product, bool saysFirst = false);

    HWND Window() const { return window; }
    // Waits for the dialog or message above the main window.
    HWND Dialog() const;

    void Press(int id) const { ::Press(window, id); }
    // Sends the command of a menu item and returns at once.
    void Command(int command) const;
    // These two functions end the dialog and return when it is closed.
    void Answer(int buttonId) const;
    void ChooseFile(const CString& text) const;

    void CloseWelcome() const { Answer(IDCANCEL); }
    // Imports files of one folder and selects the first one in the clip box.
    void Import(const CStringArray& paths) const;
    // Returns the path of the project's file.
    CString SaveAs(const CString& folder, const CString& name) const;
    // Clicks the close button and "Yes". Returns the exit code.
    int Exit() const;

private:
    HWND window = nullptr;
};
