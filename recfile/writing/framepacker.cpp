/*
 * Frames enter a queue in their order, worker threads compress them in any order, and finished
 * ones leave from the front. One mutex guards the queue, and the slow compression runs without it.
 * Frames that are already packed or unchanged use the same queue, so they can't overtake others.
 */
#include "recfile/writing/framepacker.h"

#include <algorithm>
#include <thread>

constexpr int MaxThreads = 4;
constexpr size_t MaxFramesInHand = 8;

FramePacker::FramePacker(int width, int height, std::function<void(const PackedFrame*)> take)
    : width(width), height(height), take(std::move(take))
{
    // One core is left for other work, but there is at least one worker.
    const int count = std::clamp(int(std::thread::hardware_concurrency()) - 1, 1, MaxThreads);
    for (int i = 0; i < count; ++i) threads.emplace_back([this](std::stop_token stop) { Work(stop); });
}

void FramePacker::Add(PlainFrame frame, const FrameMarks& marks)
{
    if (!frame.data) return Add(PackedFrame{frame.key, {}, marks});
    const int64_t most = MostPackedBytes(frame.data->size());
    Add(Job{{frame.key, {}, marks}, std::move(frame.data), most});
}

void FramePacker::Add(PackedFrame frame)
{
    const int64_t bytes = frame.data.size();
    Add(Job{.frame = std::move(frame), .mostBytes = bytes, .isDone = true});
}

void FramePacker::Add(Job job)
{
    std::unique_lock guard(lock);
    // This also limits the memory for uncompressed pictures.
    hasRoom.wait(guard, [&] { return jobs.size() < MaxFramesInHand; });
    jobs.push_back(std::move(job));
    if (jobs.back().isDone)
        HandOn();
    else
        hasWork.notify_one();
}

void FramePacker::Wait()
{
    std::unique_lock guard(lock);
    hasRoom.wait(guard, [&] { return jobs.empty(); });
}

int64_t FramePacker::MostBytesInHand() const
{
    const std::lock_guard guard(lock);
    int64_t bytes = 0;
    for (const Job& job : jobs) bytes += job.mostBytes + FrameRecordOverhead;
    return bytes;
}

void FramePacker::Work(std::stop_token stop)
{
    CString buffer;
    const auto waiting = [&] {
        return std::ranges::find_if(jobs, [](const Job& job) { return bool(job.plain); });
    };
    std::unique_lock guard(lock);
    while (hasWork.wait(guard, stop, [&] { return waiting() != jobs.end(); })) {
        Job& job = *waiting(); // its address doesn't change when other jobs are added or removed
        // Moving the pointer out empties it in the job, which tells the other workers that the job
        // is taken.
        PlainFrame plain{job.frame.key, std::move(job.plain)};
        guard.unlock();
        job.frame.data = PackFrame(plain, packsFilm, width, height, buffer);
        plain.data = nullptr;
        guard.lock();
        job.isDone = true;
        job.failed = job.frame.data.empty();
        HandOn();
    }
}

void FramePacker::HandOn()
{
    // The caller holds the lock, so the callback must not call this object's locking methods. If
    // the second frame is ready before the first, it stays here until the first is done.
    for (; !jobs.empty() && jobs.front().isDone; jobs.pop_front())
        take(jobs.front().failed ? nullptr : &jobs.front().frame);
    // Both a blocked Add and Wait use this condition, so all of them must check again.
    hasRoom.notify_all();
}
