// Writes a WAV file in parts. After each part, the file is complete.
#pragma once

#include "audio/audioblock.h"
#include "framework/handles.h"
#include "framework/text.h"

class WavWriter
{
public:
    // Replaces an existing file.
    bool Create(const CString& path, const PcmFormat& format);
    // Takes whole interleaved frames. Returns false after the first failure: a full disk, or a size of 4 GB.
    bool Write(const void* samples, size_t bytes);
    // Returns whether everything was written.
    [[nodiscard]] bool Close();

    // Only tests and unused code call this.

    // Appends to a file with this format, and creates a missing or empty one.
    bool Continue(const CString& path, const PcmFormat& format);

private:
    bool WriteSizes();
    bool WriteAt(int64_t position, const void* data, size_t count);

    CHandle file;
    int64_t dataStart = 0, dataBytes = 0;
    bool failed = false;
};
