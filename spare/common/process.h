// Finds and ends other programs, and waits for them and their files.
#pragma once

#include <windows.h>
#include <cstdint>

#include "framework/text.h"

// The functions below find a program by its file name, such as "ffmpeg.exe", which is not case-sensitive.
// This one returns the id of the first process, or 0 if the program isn't running.
DWORD FindProcessIdByName(std::string_view name);
bool IsProcessRunning(std::string_view name);
// Returns whether at least two instances are running. A program passes its own name.
bool IsAnotherInstanceRunning(std::string_view name);
// Returns false if the program is still running after that time. 0 waits without limit.
bool WaitForProcessExit(std::string_view name, DWORD milliseconds);

// Returns false if the process doesn't exist or can't be ended.
bool TerminateProcessById(DWORD id);
void KillProcessesByName(std::string_view name);

// Returns the process whose window with this title doesn't respond in time, or 0. Windows keep working.
DWORD FindHungWindowProcess(std::string_view title, DWORD milliseconds);

// Returns the path of a library that this program has loaded, or an empty text.
CString GetLoadedModulePath(std::string_view name);

// These functions return whether the event happened in time. Meanwhile, the windows of the calling thread
// keep working.
//
// Waits up to twenty seconds for the path to appear.
bool WaitForFile(std::string_view path);
// Waits until the file exists and has at least that many bytes.
bool WaitForFileSize(std::string_view path, uint64_t bytes, DWORD milliseconds);

// Returns 0 for Windows version 5.0, 1 for 5.1, and -1 for all others, including newer ones.
int GetWindowsVersionKind();
