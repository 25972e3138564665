// Starts, finds and ends other programs.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

// Both start a program and return at once with its process, null when it did not start. Every argument
// reaches the program as it stands, whatever blanks and signs it holds; with a zero byte in one nothing
// starts. Batch files do not start with quotes, per cent signs or line breaks in their path or arguments
// either: these could become commands.
//
// RunCommandLine is for tools: hidden, or with a console of their own.
CHandle RunCommandLine(std::string_view program, const CStringArray& arguments = {}, bool show = false);
// A hidden tool that reads and writes files in the place of a console. Without an input it reads nothing, and
// without an output all that it says goes into the log.
struct ToolFiles
{
    CString log, input, output;
};
CHandle RunRedirected(std::string_view program, const CStringArray& arguments, const ToolFiles& files);
// LaunchProgram also opens documents and web addresses with the program that Windows has for them; the result
// is null then.
CHandle LaunchProgram(std::string_view program, const CStringArray& arguments = {}, bool show = true);
// The same without arguments, for those who need no process but want to know whether anything was started.
bool OpenWithWindows(std::string_view path);

// Those that this program was started with, without its own name.
CStringArray ProgramArguments();

// Programs are found by the name of their file, such as "ffmpeg.exe", in any case.
// The id of the first one, 0 when none runs.
DWORD FindProcessIdByName(std::string_view name);
bool IsProcessRunning(std::string_view name);
// Whether at least two run: a program asks for its own name.
bool IsAnotherInstanceRunning(std::string_view name);
// False when one still runs after that time; 0 has no end. The caller's windows stay alive.
bool WaitForProcessExit(std::string_view name, DWORD milliseconds);

// False when the process is not there or may not be ended.
bool TerminateProcessById(DWORD id);
void KillProcessesByName(std::string_view name);

// The process whose window with this title does not answer in time, else 0. The caller's windows stay alive.
DWORD FindHungWindowProcess(std::string_view title, DWORD milliseconds);

// The file of a library that this program has loaded, else empty.
CString GetLoadedModulePath(std::string_view name);
