// Accesses a file while it locks the affected bytes against other programs. No call waits: if another program
// holds a lock, the result is Busy and nothing happens.
#pragma once

#include <cstdint>

#include "framework/text.h"

enum class LockedAccess
{
    Done,
    Failed,
    Busy
};

// A position is a number of bytes from the start, or -1 for the end of the file. With `cut`, the file is
// truncated after the written bytes.
LockedAccess WriteFileAtLocked(std::string_view path, const void* data, size_t count, int64_t position = 0,
                               bool cut = false);
LockedAccess ReadFileAtLocked(std::string_view path, void* buffer, size_t count, size_t& read,
                              int64_t offset = 0);
LockedAccess ClearFileLocked(std::string_view path); // creates a missing file
// Reads up to the first NUL character. Also returns an empty text if the file is busy.
CString ReadTextFileLocked(std::string_view path);
