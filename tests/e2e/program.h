// Runs a program of the finished product in its own process.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

CString ProductFolder();

class Program
{
public:
    // The path is a full one or relative to the product's folder. The arguments are a part of the command
    // line, with quotes if necessary.
    explicit Program(const CString& path, const CString& arguments = {});
    Program(const Program&) = delete;
    ~Program(); // ends the program if it is still running

    // Returns the program's visible window whose title starts with this text, or null if the program ends
    // without one.
    HWND WaitForWindow(const CString& title = {}) const;
    // Returns the exit code, or -1 if the program could not be started or doesn't end.
    int WaitForEnd() const;
    DWORD Id() const { return id; }
    HANDLE Handle() const { return process; }
    bool IsRunning() const { return WaitForSingleObject(process, 0) == WAIT_TIMEOUT; }

private:
    CHandle process;
    DWORD id = 0;
};
