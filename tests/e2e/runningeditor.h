// The real editor, driven from outside as a user would. Whole end-to-end tests build on it:
//
//     const Installation product;
//     RunningEditor editor(product);
//     editor.CloseWelcome();
//     editor.Import({film});
//     editor.Press(ID_ADD_TO_TIMELINE);
//
// Each step waits until it can be taken, see tests/support/waiting.h.
#pragma once

#include "tests/e2e/program.h"
#include "tests/support/folder.h"
#include "tests/support/waiting.h"

// A copy of the finished product with no past: what one test writes, no other one finds.
struct Installation
{
    Installation();

    TestFolder folder; // for the test's own files, too
    CString path;
};

// Each waits for what it is asked for, in any program.
HWND WaitForTitle(const CString& beginning);
// A visible and enabled control, at any depth.
HWND WaitForControl(HWND window, int id);
// False for a window that only shows how far some work is.
bool ShowsControls(HWND window);
void Press(HWND window, int id);

class RunningEditor : public Program
{
public:
    explicit RunningEditor(const Installation& product);

    HWND Window() const { return window; }
    // The dialog or message that lies over the main window.
    HWND Dialog() const;

    void Press(int id) const { ::Press(window, id); }
    // What a menu item does. It returns at once.
    void Command(int command) const;
    // These two end the dialog, and return when it has gone.
    void Answer(int buttonId) const;
    void ChooseFile(const CString& text) const;

    void CloseWelcome() const { Answer(IDCANCEL); }
    // Files of one folder. The first one is selected in the clip box afterwards.
    void Import(const CStringArray& paths) const;
    // Returns the path of the project's file.
    CString SaveAs(const CString& folder, const CString& name) const;
    // By the close button and "Yes"; the exit code.
    int Exit() const;

private:
    HWND window = nullptr;
};
