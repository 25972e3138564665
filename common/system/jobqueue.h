// Runs jobs one after the other on a worker thread. After each job, a function is called on a window's
// thread, usually to show the result. The next job starts when that function has returned.
#pragma once

#include <deque>

#include "framework/thread.h"
#include "framework/wnd.h"

class JobQueue
{
public:
    // Runs on the worker thread and returns the function for the window's thread. Only that function may use
    // the owner of the queue, which may no longer exist when a job that uses a slow disk ends.
    using Job = std::function<std::function<void()>(std::stop_token stop)>;

    explicit JobQueue(CWnd& window) : window(window) {}
    ~JobQueue() { Cancel(); }

    // Call these functions on the window's thread.
    void Add(Job job);
    void AddFirst(Job job);
    // Drops the waiting jobs, asks the running one to stop, and drops its result. Returns at once, and new
    // jobs don't wait for the old one.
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
