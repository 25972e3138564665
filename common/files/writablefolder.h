// Where a program keeps what it writes. Windows redirects nothing for a 64-bit program in a protected folder.
#pragma once

#include "framework/text.h"

// Tries it: only that tells, with all of Windows' rights and read-only drives.
bool TakesFiles(const CString& folder);

// The program's folder when a file can be made there, else "Vestrel\NAME" in the user's local application
// data, which is made.
CString FindWritableFolder(const CString& programFolder, const CString& name);
