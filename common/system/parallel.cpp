#include "common/system/parallel.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

#ifdef _WIN32
#include <windows.h>
#endif

thread_local bool SingleThreaded::isActive = false;

namespace {

#ifdef _WIN32
// Uses its own thread pool. The one of the process would grow to 500 threads if work is often cancelled.
TP_CALLBACK_ENVIRON* Workers()
{
    static TP_CALLBACK_ENVIRON workers = [] {
        TP_CALLBACK_ENVIRON made;
        InitializeThreadpoolEnvironment(&made);
        const PTP_POOL pool = CreateThreadpool(nullptr);
        if (pool) SetThreadpoolThreadMaximum(pool, ProcessorCount());
        SetThreadpoolCallbackPool(&made, pool);
        return made;
    }();
    return &workers;
}
#endif

// Runs the job on this thread, and on other threads as soon as they are free.
void RunWithWorkers(std::function<void()> job, int workers)
{
#ifdef _WIN32
    const auto run = [](PTP_CALLBACK_INSTANCE, void* job, PTP_WORK) {
        (*static_cast<std::function<void()>*>(job))();
    };
    // Also waits for the other threads, which use the job, if it throws an exception on this one.
    const struct Pooled
    {
        ~Pooled()
        {
            if (!work) return;
            WaitForThreadpoolWorkCallbacks(work, TRUE);
            CloseThreadpoolWork(work);
        }
        const PTP_WORK work;
    } pooled{CreateThreadpoolWork(run, &job, Workers())};
    for (int i = 0; pooled.work && i < workers; ++i) SubmitThreadpoolWork(pooled.work);
    job();
#else
    std::vector<std::jthread> threads;
    for (int i = 0; i < workers; ++i) threads.emplace_back(job);
    job();
#endif
}

} // namespace

int ProcessorCount()
{
    static const int count = std::max(1u, std::thread::hardware_concurrency());
    return count;
}

void SplitRows(int top, int bottom, int step, int workers,
               const std::function<void(int top, int bottom)>& work)
{
    if (top >= bottom) return;
    const int others = std::min(workers, ProcessorCount()) - 1;
    if (others < 1 || SingleThreaded::IsActive()) return work(top, bottom);

    std::atomic<int> next = top;
    const auto takeBands = [&] {
        for (int from; (from = next.fetch_add(step)) < bottom;) work(from, std::min(from + step, bottom));
    };
    RunWithWorkers(takeBands, others);
}

struct BackgroundTask::State
{
    void Run()
    {
        if (!begun.exchange(true)) work();
    }

    std::function<void()> work;
    std::atomic<bool> begun = true;
#ifdef _WIN32
    PTP_WORK pooled = nullptr;
#else
    std::jthread thread;
#endif
};

BackgroundTask::BackgroundTask() : state(std::make_unique<State>()) {}

BackgroundTask::~BackgroundTask()
{
    Finish();
#ifdef _WIN32
    if (state->pooled) CloseThreadpoolWork(state->pooled);
#endif
}

void BackgroundTask::Start(std::function<void()> work)
{
    Finish();
    state->work = std::move(work);
    state->begun = false;
#ifdef _WIN32
    const auto run = [](PTP_CALLBACK_INSTANCE, void* state, PTP_WORK) { static_cast<State*>(state)->Run(); };
    if (!state->pooled) state->pooled = CreateThreadpoolWork(run, state.get(), Workers());
    if (state->pooled) SubmitThreadpoolWork(state->pooled);
#else
    state->thread = std::jthread([this] { state->Run(); });
#endif
}

void BackgroundTask::Finish()
{
    state->Run();
#ifdef _WIN32
    if (state->pooled) WaitForThreadpoolWorkCallbacks(state->pooled, TRUE);
#else
    if (state->thread.joinable()) state->thread.join();
#endif
}
