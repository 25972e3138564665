// Handles crashes: writes a stack trace to stderr and ends the program at once with a nonzero exit code.
#pragma once

#include <windows.h>

void ReportCrashes();
// From now on, a crash also writes the trace to PROGRAM.crash.txt in the temporary folder.
void TellUserOfCrashes();

// Calls a window procedure. Without this, Windows would swallow a crash inside it and continue.
LRESULT CallWindowGuarded(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Only tests call this.

// Writes the stack traces of all threads, the given one first, and ends the program because it hangs.
[[noreturn]] void EndHangingProgram(HANDLE thread, const char* why);
