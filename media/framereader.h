// Gives the pictures of a file by their time: MediaReader does, and so does the reader of our own recordings.
#pragma once

#include "media/frameconversion.h"

class FrameReader
{
public:
    virtual ~FrameReader() = default;
    // Pictures that are wholly transparent are passed over. Null when there is none.
    virtual ImagePtr GetFrameAtTime(int stream, int64_t milliseconds) = 0;
};
