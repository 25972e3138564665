#include "audio/capture/guardedsource.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <utility>

namespace {

constexpr std::chrono::milliseconds LongestOpen(2000), LongestRead(50);
constexpr DWORD LongestClose = 3000, RetryPeriod = 500;
// Counts reads instead of time, because the device isn't lost after the computer has slept.
constexpr int MostReadsUnanswered = 160;

} // namespace

// Exists longer than the object if a driver hangs.
struct GuardedSource::Feed
{
    void Run(std::stop_token stop)
    {
        SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_ABOVE_NORMAL);
        TellOpen(device->Open());
        if (isLost) OpenAgain(stop);
        while (!stop.stop_requested()) {
            const Samples more = device->Read();
            isLost = device->IsLost();
            Add(more);
            if (isLost) OpenAgain(stop);
        }
        Add(device->Close());
    }

    // A loose cable only interrupts the device for a moment, and another program may release it. Waits first,
    // so that the owner notices the gap.
    void OpenAgain(const std::stop_token& stop)
    {
        Add(device->Close());
        for (int waits = 1; isLost && !stop.stop_requested(); ++waits) {
            Sleep(RetryPeriod / 10);
            if (waits % 10) continue;
            isLost = !device->Open();
            if (isLost) device->Close();
        }
    }

    void TellOpen(bool opens)
    {
        const std::lock_guard guard(lock);
        isOpen = opens;
        isLost = !opens;
        changed.notify_all();
    }

    void Add(const Samples& more)
    {
        const std::lock_guard guard(lock);
        readsUnanswered = 0;
        samples.insert(samples.end(), more.begin(), more.end());
        changed.notify_all();
    }

    std::unique_ptr<SoundSource> device;
    std::mutex lock;
    std::condition_variable changed;
    std::optional<bool> isOpen;
    Samples samples;
    std::atomic<bool> isLost = false;
    std::atomic<int> readsUnanswered = 0;
};

GuardedSource::GuardedSource(std::unique_ptr<SoundSource> device) : feed(std::make_shared<Feed>())
{
    feed->device = std::move(device);
}

bool GuardedSource::Open()
{
    worker = CThread([feed = feed](std::stop_token stop) { feed->Run(stop); });
    std::unique_lock guard(feed->lock);
    feed->changed.wait_for(guard, LongestOpen, [this] { return feed->isOpen.has_value(); });
    return feed->isOpen.value_or(true);
}

Samples GuardedSource::Read()
{
    std::unique_lock guard(feed->lock);
    ++feed->readsUnanswered;
    feed->changed.wait_for(guard, LongestRead, [this] { return !feed->samples.empty(); });
    return std::exchange(feed->samples, {});
}

bool GuardedSource::IsLost() const
{
    return feed->isLost || feed->readsUnanswered > MostReadsUnanswered;
}

Samples GuardedSource::Close()
{
    worker.RequestStop();
    worker.JoinOrGiveUp(LongestClose);
    const std::lock_guard guard(feed->lock);
    return std::exchange(feed->samples, {});
}
