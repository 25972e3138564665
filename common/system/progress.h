// The progress of the running job. The job's threads write it, and the progress window reads it.
#pragma once

#include <atomic>

inline std::atomic<int> ProgressPercent = 0;
// Set to 1 when the user has confirmed Cancel, which makes the job stop. A new job resets it to 0.
inline std::atomic<int> ProgressCancelled = 0;
