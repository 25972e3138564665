// Splits work on the rows of a picture between all processors. Nothing here needs Windows.
#pragma once

#include <functional>
#include <memory>

int ProcessorCount();

// Calls the work for bands of `step` rows from `top` up to `bottom`, in any order and on any thread, and
// returns when all are done. At most `workers` threads take part. The caller is one of them, so a worker that
// is slow to start delays nothing.
void SplitRows(int top, int bottom, int step, int workers,
               const std::function<void(int top, int bottom)>& work);

// While one lives, SplitRows leaves all work to its thread: for threads that already work side by side.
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

// One piece of work beside the caller's own. If no other thread has begun it when its result is needed, the
// caller does it.
class BackgroundTask
{
public:
    BackgroundTask();
    BackgroundTask(const BackgroundTask&) = delete;
    ~BackgroundTask(); // as Finish

    // After the end of the work before.
    void Start(std::function<void()> work);
    void Finish();

private:
    struct State;
    const std::unique_ptr<State> state;
};
