// Tells whether a source file was replaced. Asking a network drive for this can take longer than making a
// frame, so playing and producing use what is known.
#pragma once

#include <cstdint>

#include "framework/text.h"

struct FileStamp
{
    uint64_t bytes = 0, written = 0; // the size and the time; both are 0 if there is no file
    auto operator<=>(const FileStamp&) const = default;
};

FileStamp ReadFileStamp(const CString& path);
// Only asks the disk at the first call for a file since ForgetFileStamps, and as long as the file is missing.
FileStamp KnownFileStamp(const CString& path);
// Called before a project is played or produced, and before each still frame.
void ForgetFileStamps();
void ForgetFileStamp(const CString& path);
