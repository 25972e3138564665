// Collects the sources that could not be read. It can be used on any thread.
#pragma once

#include <mutex>

#include "framework/text.h"

class SourceFaults
{
public:
    void Report(const CString& path);
    // Returns a message for the user about each source since the last call.
    CStringArray TakeNew();
    // Allows the sources to be reported again.
    void Forget();

private:
    std::mutex lock;
    CStringArray paths;
    size_t taken = 0;
};
