#include "editor/effects/pixels/parallel.h"

#include <atomic>
#include <thread>
#include <vector>

#ifdef _WIN32
#include <windows.h>
#endif

namespace {

constexpr int pixelsOfBand = 1 << 14, bandsOfWorker = 4;

// Runs the job here and on as many other threads as get to it in time.
void RunWithWorkers(std::function<void()> job, int workers)
{
#ifdef _WIN32
    const auto run = [](PTP_CALLBACK_INSTANCE, void* job, PTP_WORK) {
        (*static_cast<std::function<void()>*>(job))();
    };
    const PTP_WORK pooled = CreateThreadpoolWork(run, &job, nullptr);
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

} // namespace

void ForEachBand(const PixelRect& area, const std::function<void(int top, int bottom)>& work)
{
    if (area.IsEmpty()) return;
    static const int processors = std::max(1u, std::thread::hardware_concurrency());
    const int rows = std::max(1, pixelsOfBand / area.Width());
    const int workers = std::min(processors, area.Height() / rows / bandsOfWorker) - 1;
    if (workers < 1) return work(area.top, area.bottom);

    std::atomic<int> next = area.top;
    const auto takeBands = [&] {
        for (int top; (top = next.fetch_add(rows)) < area.bottom;)
            work(top, std::min(top + rows, area.bottom));
    };
    RunWithWorkers(takeBands, workers);
}
