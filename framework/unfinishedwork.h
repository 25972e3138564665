// Keeps Windows from ending the user's session while work is not finished, for example to install an update.
// Windows then shows the reason, and the user decides.
#pragma once

#include <windows.h>

class UnfinishedWork
{
public:
    // The reason is a sentence for the user. It must exist as long as this object, such as a literal.
    explicit UnfinishedWork(const char* reason);
    UnfinishedWork(const UnfinishedWork&) = delete;
    ~UnfinishedWork();

    // Answer WM_QUERYENDSESSION and WM_ENDSESSION for a window. Returns whether the session may end.
    static bool MayEndSession(HWND window);
    static void StayInSession(HWND window);

private:
    const char* const reason;
};
