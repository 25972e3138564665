// A program of the finished product for endurance tests, and its windows.
#pragma once

#include <atomic>
#include <functional>
#include <memory>

#include "framework/geometry.h"
#include "framework/thread.h"
#include "tests/e2e/runningeditor.h"

using Windows = std::vector<HWND>;

// Returns the visible child windows at any depth, starting with the topmost one.
Windows Inside(HWND window);
CString ClassOf(HWND window);
CRect PlaceOf(HWND window);
// Sends a message. Returns even if the program doesn't respond.
LRESULT Ask(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

class TestedProgram
{
public:
    // Fails the test if there were crashes or hangs, and prints the longest time that a window took to
    // answer.
    virtual ~TestedProgram();

    // Closes all dialogs and restores the first state. If that isn't possible, restarts the program.
    void ReturnToStart();
    // Called before a control is used.
    virtual void Prepare() {}
    // Returns a text that changes when the program writes a file.
    virtual CString Written() const = 0;
    // Returns points of the main window that have their own context menus, in addition to the corner of every
    // large control.
    virtual std::vector<CPoint> MenuPlaces() const { return {}; }

    bool IsRunning() const { return program && program->IsRunning(); }
    // Waits until the program has handled its input. If it has crashed or doesn't respond, it is ended and
    // the next step starts a new one.
    bool Survived(const CString& what);

    // Returns the window that accepts input, or null if there is none.
    HWND Front() const;
    // Returns the open menus, starting with the first one.
    static Windows Menus();
    // Closes the windows of other programs and the common dialogs of Windows, because random input could
    // cause damage there. Returns false if there were none.
    bool CloseForeignWindows() const;
    // Closes only the windows of other programs. On a busy computer, a folder that a former step has opened
    // may appear much later and cover the program.
    void CloseOtherPrograms() const;
    const Program& Process() const { return *program; }

protected:
    TestedProgram();
    virtual std::unique_ptr<Program> Start() = 0;
    virtual HWND MainWindow() const = 0;
    // Restores the first state when no dialog is open. Returns false if only a restart helps.
    virtual bool Restore() = 0;

    std::unique_ptr<Program> program;

private:
    bool Owns(HWND window) const;
    bool CloseWindows(const std::function<bool(HWND)>& isForeign) const;
    bool CloseDialogs();
    void MeasureAnswers(const std::stop_token& stop);
    void NoteSlowest(const CString& action);

    CString faults;
    const Windows desktop; // the windows that existed before

    std::atomic<DWORD> processId = 0;
    std::atomic<ULONGLONG> slowest = 0; // in milliseconds, since the last action
    ULONGLONG slowestOfAll = 0;
    CString slowestAction;
    CThread meter;
};
