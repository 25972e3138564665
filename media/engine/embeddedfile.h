// A media file that is a part of another file, such as the sound of a recording. It's read where it is.
#pragma once

#include <cstdint>
#include <functional>

#include "framework/text.h"

struct EmbeddedFile
{
    CString name; // The extension helps to recognise the format.
    int64_t size = 0;
    // Reads all of these bytes, which exist, or returns false. It may be called as long as a copy of this
    // object exists.
    std::function<bool(int64_t position, void* buffer, size_t count)> read;
};
