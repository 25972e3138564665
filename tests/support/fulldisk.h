// Simulates a disk that fills up while this program writes to it.
#pragma once

#include <cstdint>

#include "framework/text.h"

// While this object exists, each file in the folder can only have this number of bytes. Load the FFmpeg
// libraries before.
class FullDisk
{
public:
    FullDisk(const CString& folder, int64_t bytes);
    FullDisk(const FullDisk&) = delete;
    ~FullDisk();
};
