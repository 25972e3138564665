#include "recorder/capture/capturequeues.h"

namespace {
constexpr size_t MostSamples = 10'485'760 / sizeof(int16_t), LongQueue = 4;
}

void CaptureQueues::PushFrame(CapturedFrame frame)
{
    const std::lock_guard guard(lock);
    frames.push_back(std::move(frame));
    changed.notify_all();
}

void CaptureQueues::EndFrames()
{
    const std::lock_guard guard(lock);
    framesEnded = true;
    changed.notify_all();
}

std::optional<CapturedFrame> CaptureQueues::TakeFrame()
{
    std::unique_lock guard(lock);
    changed.wait(guard, [this] { return framesEnded || !frames.empty(); });
    if (frames.empty()) return {};
    CapturedFrame frame = std::move(frames.front());
    frames.pop_front();
    frame.isOverdue = frames.size() > LongQueue;
    return frame;
}

size_t CaptureQueues::WaitingFrames()
{
    const std::lock_guard guard(lock);
    return frames.size();
}

bool CaptureQueues::PushSound(std::span<const int16_t> samples)
{
    const std::lock_guard guard(lock);
    // After a pause in which the user has recorded single frames, all their silence comes at once.
    longestBlock = std::max(longestBlock, samples.size());
    if (sound.size() > MostSamples + longestBlock) return false;
    sound.insert(sound.end(), samples.begin(), samples.end());
    changed.notify_all();
    return true;
}

void CaptureQueues::EndSound()
{
    const std::lock_guard guard(lock);
    soundEnded = true;
    changed.notify_all();
}

std::vector<int16_t> CaptureQueues::TakeSound(size_t count, bool all)
{
    std::unique_lock guard(lock);
    if (all) changed.wait(guard, [&] { return soundEnded || sound.size() >= count; });
    const auto end = sound.begin() + std::min(count, sound.size());
    std::vector<int16_t> samples(sound.begin(), end);
    sound.erase(sound.begin(), end);
    if (all) samples.resize(count);
    return samples;
}
