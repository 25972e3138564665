// The application object: the program has one, and it lives as long as the program.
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

    // Starts the program, runs it and ends it; returns its exit code.
    int Run();

    // Every message box of the program. The type is that of Windows' MessageBox, and so is the result.
    virtual int DoMessageBox(const CString& text, UINT type);

    // Takes one message from the queue and sees to it that it arrives. False at the program's end: the
    // message stays for the loops outside.
    static bool PumpMessage();
    // The way of a message that was taken from the queue.
    static void DeliverMessage(MSG& message);
    // The window that a dialog without a parent lies over.
    static HWND OwnerForDialogs();

protected:
    // Does the program's work, mostly by running its main dialog. False when it could not start.
    virtual bool InitInstance() = 0;
    virtual int ExitInstance() { return 0; }
};

int AfxMessageBox(const CString& text, UINT type = MB_OK);
int AfxMessageBox(int textId, UINT type = MB_OK);
