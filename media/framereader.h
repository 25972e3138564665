// The interface for reading a file's pictures by their time. MediaReader and RecordingReader implement it.
#pragma once

#include "media/frameconversion.h"

class FrameReader
{
public:
    virtual ~FrameReader() = default;
    // Skips pictures that are completely transparent. Returns null if there is none.
    virtual ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) = 0;
};
