// Watches how the program brings files to the disk.
#pragma once

#include "framework/text.h"

// While it lives, each FlushFileBuffers of this process notes what the named file holds at that moment.
class RecordedFlushes
{
public:
    explicit RecordedFlushes(const CString& path);
    ~RecordedFlushes();

    // In turn, each followed by a blank.
    const CString& Contents() const;
};
