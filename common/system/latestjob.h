// A worker for jobs of which only the newest matters, such as fetching the picture at the play position. A
// job that has not begun when the next one comes is dropped.
#pragma once

#include <condition_variable>
#include <mutex>

#include "framework/thread.h"

class LatestJob
{
public:
    void Run(std::function<void()> job);
    // Drops the job that waits, and returns when the one that runs has ended.
    void Stop();

private:
    void Work(std::stop_token stop);

    std::mutex lock;
    std::condition_variable_any wake;
    std::function<void()> waiting;
    CThread worker;
};
