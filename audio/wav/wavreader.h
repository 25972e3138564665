// Reads a WAV file in parts.
#pragma once

#include "audio/wav/wavlayout.h"
#include "framework/handles.h"
#include "framework/text.h"

class WavReader
{
public:
    // Returns false if the file isn't a WAV file with PCM samples.
    bool Open(const CString& path);
    const WavLayout& Layout() const { return layout; }

    // Returns interleaved frames, and fewer than requested only at the end or after a failure.
    std::vector<uint8_t> Read(int64_t firstFrame, int64_t frameCount) const;

private:
    bool ReadAt(int64_t position, void* buffer, size_t count) const;

    CHandle file;
    WavLayout layout;
};
