// A program of the finished product, driven from outside as a user would.
#pragma once

#include "framework/handles.h"
#include "framework/text.h"

CString ProductFolder();

class Program
{
public:
    // A full path or one below the product's folder, and arguments as they stand on the command line.
    explicit Program(const CString& path, const CString& arguments = {});
    Program(const Program&) = delete;
    ~Program(); // ends the program when it still runs

    // The program's visible window whose title begins so; null when the program ends without one.
    HWND WaitForWindow(const CString& title = {}) const;
    // The exit code; -1 for a program that did not start, or does not end.
    int WaitForEnd() const;
    DWORD Id() const { return id; }
    HANDLE Handle() const { return process; }
    bool IsRunning() const { return WaitForSingleObject(process, 0) == WAIT_TIMEOUT; }

private:
    CHandle process;
    DWORD id = 0;
};
