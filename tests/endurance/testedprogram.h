// A program of the finished product under a long trial, and its windows as a stranger finds them.
#pragma once

#include <memory>

#include "framework/geometry.h"
#include "tests/e2e/runningeditor.h"

using Windows = std::vector<HWND>;

// The visible windows at any depth, the uppermost first.
Windows Inside(HWND window);
CString ClassOf(HWND window);
CRect PlaceOf(HWND window);
// Sends a message, but does not hang with a program that hangs.
LRESULT Ask(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

class TestedProgram
{
public:
    virtual ~TestedProgram(); // fails the test for what was not survived

    // Ends whatever has been opened, and starts the program anew where nothing else brings it back to how the
    // trial began.
    void ReturnToStart();
    // Before a control is used.
    virtual void Prepare() {}
    // A text that differs when the program has written something.
    virtual CString Written() const = 0;
    // Places of the main window with a menu of their own, beside the corner of every large control.
    virtual std::vector<CPoint> MenuPlaces() const { return {}; }

    bool IsRunning() const { return program && program->IsRunning(); }
    // Waits until the program has handled its input. When it has crashed or hangs, the program is gone
    // afterwards and the trial can go on with a new one.
    bool Survived(const CString& what);

    // The window that takes input; null when there is none.
    HWND Front() const;
    // The open menus, the outermost first.
    static Windows Menus();
    // Closes the windows of other programs and Windows' own dialogs, in which a stranger could do harm. False
    // when there were none.
    bool CloseForeignWindows() const;
    const Program& Process() const { return *program; }

protected:
    TestedProgram();
    virtual std::unique_ptr<Program> Start() = 0;
    virtual HWND MainWindow() const = 0;
    // No dialog is open. False when only a new start helps.
    virtual bool Restore() = 0;

    std::unique_ptr<Program> program;

private:
    bool Owns(HWND window) const;
    bool CloseDialogs();

    CString faults;
    const Windows desktop; // what was there before
};
