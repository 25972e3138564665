#include "common/system/latestjob.h"

#include <utility>

void LatestJob::Run(std::function<void()> job)
{
    const std::lock_guard guard(lock);
    waiting = std::move(job);
    wake.notify_one();
    if (!worker.Handle()) worker = CThread([this](std::stop_token stop) { Work(stop); });
}

void LatestJob::Stop()
{
    worker = {};
    waiting = nullptr;
}

void LatestJob::Work(std::stop_token stop)
{
    for (;;) {
        std::unique_lock guard(lock);
        wake.wait(guard, stop, [this] { return bool(waiting); });
        if (stop.stop_requested()) return;
        const std::function<void()> job = std::exchange(waiting, nullptr);
        guard.unlock();
        job();
    }
}
