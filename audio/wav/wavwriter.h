// Writes a WAV file piece by piece. After each piece it is a complete file.
#pragma once

#include "audio/audioblock.h"
#include "framework/handles.h"
#include "framework/text.h"

class WavWriter
{
public:
    // In the place of an older file.
    bool Create(const CString& path, const PcmFormat& format);
    // Behind the samples of a file of this format; a missing or empty one is created.
    bool Continue(const CString& path, const PcmFormat& format);
    // Whole frames with the channels in turn. False from the first failure on: a full disk, or 4 GB reached.
    bool Write(const void* samples, size_t bytes);
    // Whether everything was written.
    bool Close();

private:
    bool WriteSizes();
    bool WriteAt(int64_t position, const void* data, size_t count);

    CHandle file;
    int64_t dataStart = 0, dataBytes = 0;
    bool failed = false;
};
