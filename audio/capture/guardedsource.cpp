#include "audio/capture/guardedsource.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <utility>

namespace {

constexpr std::chrono::milliseconds LongestRead(50);
constexpr DWORD LongestClose = 3000, RetryPeriod = 500;
// Counts reads instead of time, because the device isn't lost after the computer has slept. They take eight
// seconds, because a Bluetooth headset needs some of them to connect.
constexpr int MostReadsInVain = 160;

} // namespace

// Exists longer than the object if a driver hangs.
struct GuardedSource::Feed
{
    void Run(std::stop_token stop)
    {
        SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_ABOVE_NORMAL);
        isLost = !device->Open();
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

    void Add(const Samples& more)
    {
        if (more.empty()) return;
        const std::lock_guard guard(lock);
        readsInVain = 0;
        samples.insert(samples.end(), more.begin(), more.end());
        changed.notify_all();
    }

    void WaitForSamples(std::unique_lock<std::mutex>& guard)
    {
        ++readsInVain;
        changed.wait_for(guard, LongestRead, [this] { return !samples.empty(); });
    }

    std::unique_ptr<SoundSource> device;
    std::mutex lock;
    std::condition_variable changed;
    Samples samples;
    std::atomic<bool> isLost = false;
    std::atomic<int> readsInVain = 0;
};

GuardedSource::GuardedSource(std::unique_ptr<SoundSource> device) : feed(std::make_shared<Feed>())
{
    feed->device = std::move(device);
}

bool GuardedSource::Open()
{
    worker = CThread([feed = feed](std::stop_token stop) { feed->Run(stop); });
    std::unique_lock guard(feed->lock);
    while (feed->samples.empty() && !IsLost()) feed->WaitForSamples(guard);
    return !IsLost();
}

Samples GuardedSource::Read()
{
    std::unique_lock guard(feed->lock);
    feed->WaitForSamples(guard);
    return std::exchange(feed->samples, {});
}

bool GuardedSource::IsLost() const
{
    return feed->isLost || feed->readsInVain > MostReadsInVain;
}

Samples GuardedSource::Close()
{
    worker.RequestStop();
    worker.JoinOrGiveUp(LongestClose);
    const std::lock_guard guard(feed->lock);
    return std::exchange(feed->samples, {});
}
