// Collects the sources that could not be read. It can be used on any thread.
#pragma once

#include <mutex>

#include "framework/text.h"

class SourceFaults
{
public:
    // Looks whether the file exists, so call it on a worker thread.
    void Report(const CString& path);
    // Returns a message for the user about each source since the last call. It never uses the disk.
    CStringArray TakeNew();
    // Allows the sources to be reported again.
    void Forget();

private:
    std::mutex lock;
    CStringArray paths, messages;
};
