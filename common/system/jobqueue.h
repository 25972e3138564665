// Jobs that a worker does one after the other, each followed by a function on the thread of a window, which
// usually shows the result. The next job starts when that function has returned.
#pragma once

#include <deque>

#include "framework/thread.h"
#include "framework/wnd.h"

class JobQueue
{
public:
    // Runs on the worker and returns the function for the window's thread.
    using Job = std::function<std::function<void()>(std::stop_token stop)>;

    explicit JobQueue(CWnd& window) : window(window) {}

    // All of these belong to the window's thread.
    void Add(Job job);
    void AddFirst(Job job);
    // Drops the jobs that wait, asks the one that runs to stop, and drops its result.
    void Cancel();
    // Returns true until the last job's function has returned.
    bool IsBusy() const { return busy; }

private:
    void StartNext();

    CWnd& window;
    std::deque<Job> waiting;
    bool busy = false;
    CThread worker;
};
