// Starts other programs.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

// These functions start a program and return immediately. They return its process, or null if it didn't
// start. Arguments may contain any characters except NUL. Batch files don't start if the path or an argument
// contains quotes, percent signs or line breaks, because these could run other commands.
//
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

// Only tests and unused code call this.

// Starts a tool that runs hidden or in a console of its own.
CHandle RunCommandLine(std::string_view program, const CStringArray& arguments = {}, bool show = false);
