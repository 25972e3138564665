// The progress of one job. Its threads write it, and a progress window shows it.
#pragma once

#include <atomic>

struct JobProgress
{
    std::atomic<int> percent = 0; // negative: unknown
    // Set when the user has confirmed Cancel, which makes the job stop.
    std::atomic<bool> isCancelled = false;
    // True while the user is asked about it. A job must not replace a file then.
    std::atomic<bool> isAsking = false;
};
