// Runs jobs on a worker thread if only the newest one matters, for example creating the picture at the play
// position. If a job is still waiting when the next one arrives, it is dropped.
#pragma once

#include <condition_variable>
#include <mutex>

#include "framework/thread.h"

class LatestJob
{
public:
    void Run(std::function<void()> job);
    // Drops the waiting job, and returns when the running one has ended.
    void Stop();

private:
    void Work(std::stop_token stop);

    std::mutex lock;
    std::condition_variable_any wake;
    std::function<void()> waiting;
    CThread worker;
};
