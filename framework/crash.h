// A crash ends the program at once: the trace goes to the error output, and the exit code is not 0.
#pragma once

#include <windows.h>

void ReportCrashes();
// From now on the trace also goes to PROGRAM.crash.txt among the temporary files, and a message says so.
void TellUserOfCrashes();

// Calls a window procedure. Windows would keep a crash inside to itself and go on.
LRESULT CallWindowGuarded(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// Writes where another thread stands, and all others, then ends the program: for one that hangs.
[[noreturn]] void EndHangingProgram(HANDLE thread, const char* why);
