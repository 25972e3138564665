// Programs of the Linux system around Wine, as judges and servers.
#pragma once

#include <windows.h>

#include "framework/text.h"

// Of a file that need not be there yet; its folder must.
CString UnixPath(const CString& path);

struct OutsideFiles
{
    HANDLE input = nullptr, output = nullptr, errors = nullptr;
};
// Words of the command that are Windows' paths become Linux's. Waits for the end and gives the exit code.
int RunOutside(const CStringArray& command, const OutsideFiles& files = {});
// The same with what it has written; empty after a failure.
CString OutputOfOutside(const CStringArray& command);
// Returns at once.
bool StartOutside(const CStringArray& command);
