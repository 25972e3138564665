// Records how the program writes files to the disk.
#pragma once

#include "framework/text.h"

// While this object exists, each call of FlushFileBuffers in this process records the content that the file
// has at that moment.
class RecordedFlushes
{
public:
    explicit RecordedFlushes(const CString& path);
    ~RecordedFlushes();

    // Returns the recorded contents in order, each followed by a space.
    const CString& Contents() const;
};
