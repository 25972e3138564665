// Starts, finds and ends other programs.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

// RunCommandLine and LaunchProgram start a program and return immediately. They return its process, or
// null if it didn't start. Arguments may contain any characters except NUL. Batch files don't start if the
// path or an argument contains quotes, percent signs or line breaks, because these could run other
// commands.
//
// RunCommandLine is meant for tools. They run hidden or in a console of their own.
CHandle RunCommandLine(std::string_view program, const CStringArray& arguments = {}, bool show = false);
// Starts a hidden tool that reads from and writes to files instead of a console. Without an input file it
// reads nothing, and without an output file its output goes to the log.
struct ToolFiles
{
    CString log, input, output;
    CString folder = {}; // becomes the tool's current folder; by default, that of this program
};
CHandle RunRedirected(std::string_view program, const CStringArray& arguments, const ToolFiles& files);
// LaunchProgram also opens documents and web addresses with the program that is registered for them. It then
// returns null.
CHandle LaunchProgram(std::string_view program, const CStringArray& arguments = {}, bool show = true);
// Does the same without arguments, and returns whether anything was started.
bool OpenWithWindows(std::string_view path);

// Returns the arguments of this program, without its own name.
CStringArray ProgramArguments();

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
