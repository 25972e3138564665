// Access to a file that keeps others out of the same bytes meanwhile. Nobody waits: while another one has
// them, the result is Busy and nothing happens.
#pragma once

#include <cstdint>

#include "framework/text.h"

enum class LockedAccess
{
    Done,
    Failed,
    Busy
};

// The position is 0 for the start of the file, -1 for its end, and else that many bytes from the start. With
// `cut` the file ends behind the written bytes.
LockedAccess WriteFileAtLocked(std::string_view path, const void* data, size_t count, int64_t position = 0,
                               bool cut = false);
LockedAccess ReadFileAtLocked(std::string_view path, void* buffer, size_t count, size_t& read,
                              int64_t offset = 0);
LockedAccess ClearFileLocked(std::string_view path); // makes a missing one
// Up to the first NUL; empty too when the file is busy.
CString ReadTextFileLocked(std::string_view path);
