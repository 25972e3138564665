// Runs programs of the Linux system on which Wine runs.
#pragma once

#include <windows.h>

#include "framework/text.h"

// Converts a Windows path. The file needn't exist, but its folder must.
CString UnixPath(const CString& path);

struct OutsideFiles
{
    HANDLE input = nullptr, output = nullptr, errors = nullptr;
};
// Runs a command and returns its exit code. Windows paths in it are converted.
int RunOutside(const CStringArray& command, const OutsideFiles& files = {});
// Returns the output of a command, or an empty text if it fails.
CString OutputOfOutside(const CStringArray& command);
// Starts a command without waiting for its end.
bool StartOutside(const CStringArray& command);
