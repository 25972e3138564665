#include "editor/effects/pixels/parallel.h"

#include <atomic>
#include <thread>
#include <vector>

#ifdef _WIN32
#include <windows.h>
#endif

namespace {

constexpr int pixelsOfBand = 1 << 14, bandsOfWorker = 4;

int Processors()
{
    static const int count = std::max(1u, std::thread::hardware_concurrency());
    return count;
}

#ifdef _WIN32
// A pool of our own: that of the process grows to 500 threads when its work is often taken back.
TP_CALLBACK_ENVIRON* Workers()
{
    static TP_CALLBACK_ENVIRON workers = [] {
        TP_CALLBACK_ENVIRON made;
        InitializeThreadpoolEnvironment(&made);
        const PTP_POOL pool = CreateThreadpool(nullptr);
        if (pool) SetThreadpoolThreadMaximum(pool, Processors());
        SetThreadpoolCallbackPool(&made, pool);
        return made;
    }();
    return &workers;
}
#endif

// Runs the job here and on as many other threads as get to it in time.
void RunWithWorkers(std::function<void()> job, int workers)
{
#ifdef _WIN32
    const auto run = [](PTP_CALLBACK_INSTANCE, void* job, PTP_WORK) {
        (*static_cast<std::function<void()>*>(job))();
    };
    const PTP_WORK pooled = CreateThreadpoolWork(run, &job, Workers());
    for (int i = 0; pooled && i < workers; ++i) SubmitThreadpoolWork(pooled);
    job();
    if (!pooled) return;
    WaitForThreadpoolWorkCallbacks(pooled, TRUE);
    CloseThreadpoolWork(pooled);
#else
    std::vector<std::jthread> threads;
    for (int i = 0; i < workers; ++i) threads.emplace_back(job);
    job();
#endif
}

thread_local const BandWatch* watch = nullptr;

void WorkUnderWatch(const PixelRect& area, int rows, const std::function<void(int top, int bottom)>& work)
{
    bool goesOn = true;
    for (int top = area.top; top < area.bottom && goesOn; top += rows) {
        const int bottom = std::min(top + rows, area.bottom);
        work(top, bottom);
        goesOn = watch->goOn((bottom - area.top) * 100 / area.Height());
    }
}

} // namespace

BandWatch::BandWatch(std::function<bool(int percent)> goOn) : goOn(std::move(goOn))
{
    watch = this;
}

BandWatch::~BandWatch()
{
    watch = nullptr;
}

void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work)
{
    if (area.IsEmpty()) return;
    const int rows = std::max(1, pixelsOfBand / area.Width());
    if (watch) return WorkUnderWatch(area, rows, work);
    const int workers = std::min(Processors(), area.Height() / rows / bandsOfWorker) - 1;
    if (workers < 1) return work(area.top, area.bottom);

    std::atomic<int> next = area.top;
    const auto takeBands = [&] {
        for (int top; (top = next.fetch_add(rows)) < area.bottom;)
            work(top, std::min(top + rows, area.bottom));
    };
    RunWithWorkers(takeBands, workers);
}
