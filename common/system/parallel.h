// Divides work on the rows of a picture between all processors. Nothing here needs Windows.
#pragma once

#include <functional>
#include <memory>

int ProcessorCount();

// Calls `work` for bands of `step` rows from `top` up to `bottom`, in any order and on any thread. Returns
// when all are done. At most `workers` threads take part. The caller is one of them, so that a worker that
// starts slowly delays nothing.
void SplitRows(int top, int bottom, int step, int workers,
               const std::function<void(int top, int bottom)>& work);

// While an object of this class exists, SplitRows does all work on the calling thread.
class SingleThreaded
{
public:
    SingleThreaded() : before(isActive) { isActive = true; }
    SingleThreaded(const SingleThreaded&) = delete;
    ~SingleThreaded() { isActive = before; }
    static bool IsActive() { return isActive; }

private:
    const bool before;
    static thread_local bool isActive;
};

// Runs one piece of work in parallel to the caller. If no other thread has started it when the result is
// needed, the caller does it.
class BackgroundTask
{
public:
    BackgroundTask();
    BackgroundTask(const BackgroundTask&) = delete;
    ~BackgroundTask(); // finishes the work first

    // Finishes the previous work first.
    void Start(std::function<void()> work);
    void Finish();

private:
    struct State;
    const std::unique_ptr<State> state;
};
