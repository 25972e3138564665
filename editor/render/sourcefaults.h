// The sources that a run could not read. Any thread may report one.
#pragma once

#include <mutex>

#include "framework/text.h"

class SourceFaults
{
public:
    void Report(const CString& path);
    // A sentence for the user about each source that was not asked for before.
    CStringArray TakeNew();
    // The sources may be reported again.
    void Forget();

private:
    std::mutex lock;
    CStringArray paths;
    size_t taken = 0;
};
