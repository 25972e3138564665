// A worker for jobs of which only the last one matters, such as fetching the picture under the mouse. One
// that has not begun when the next one comes is dropped.
#pragma once

#include <condition_variable>
#include <mutex>

#include "framework/thread.h"

class LatestJob
{
public:
    void Run(std::function<void()> job);
    // Drops the one that waits, and waits for the one that runs.
    void Stop() { worker = {}; }

private:
    void Work(std::stop_token stop);

    std::mutex lock;
    std::condition_variable_any wake;
    std::function<void()> waiting;
    CThread worker;
};
