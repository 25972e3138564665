// Simulates a disk that fills up while this program writes to it.
#pragma once

#include <cstdint>

#include "framework/text.h"

// While this object exists, each file in the folder can only have this number of bytes. Of a write that
// doesn't fit, the beginning reaches the disk. To include files that FFmpeg writes, load its libraries
// before.
class FullDisk
{
public:
    FullDisk(const CString& folder, int64_t bytes);
    FullDisk(const FullDisk&) = delete;
    ~FullDisk();
};
