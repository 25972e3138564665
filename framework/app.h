// The application object. A program has one, which exists as long as the program runs.
#pragma once

#include <windows.h>

#include "framework/text.h"

class CWinApp
{
public:
    CWinApp();
    CWinApp(const CWinApp&) = delete;
    virtual ~CWinApp();

    static CWinApp* Get();

    // Starts the program, runs it, and returns its exit code.
    int Run();

    // Shows every message box of the program. The type and the result are those of Windows' MessageBox.
    virtual int DoMessageBox(const CString& text, UINT type);

    // Takes one message from the queue and delivers it. Returns false when the program ends; the message then
    // stays in the queue for the outer loops.
    static bool PumpMessage();
    // Delivers a message that was taken from the queue.
    static void DeliverMessage(MSG& message);
    // Returns the window that a dialog without a parent is placed over.
    static HWND OwnerForDialogs();

    // Call it when all windows are closed, and before what their threads use is destroyed. Waits a moment for
    // the released threads. If one hangs, for example because a network drive is gone, ends the program
    // without it.
    static void EndReleasedThreads();

protected:
    // Does the work of the program, usually by running its main dialog. Returns false if it can't start.
    virtual bool InitInstance() = 0;
    virtual int ExitInstance() { return 0; }
};

int AfxMessageBox(const CString& text, UINT type = MB_OK);
int AfxMessageBox(int textId, UINT type = MB_OK);
