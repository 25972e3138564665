// How far the running job is. Its threads write, the progress window reads; there is one such job at a time.
#pragma once

#include <atomic>

inline std::atomic<int> ProgressPercent = 0;
// 1 when the user has confirmed Cancel: the job's loops stop. A job that starts sets it back to 0.
inline std::atomic<int> ProgressCancelled = 0;
