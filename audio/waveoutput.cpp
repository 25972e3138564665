#include "audio/waveoutput.h"

#include <algorithm>
#include <chrono>

namespace {

constexpr uint32_t pieceFrames = 10240;
constexpr double secondsAhead = 1;
constexpr double longestStall = 5; // in seconds; a device may be slow to start

double Now()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace

int WaveOutput::OpenOutput(const PcmFormat& format)
{
    Stop();
    if (!format.IsValid()) return 0;
    auto device = openDevice(format);
    const std::lock_guard lock(mutex);
    stream = {.format = format, .device = std::move(device)};
    return 1;
}

bool WaveOutput::IsOpen() const
{
    const std::lock_guard lock(mutex);
    return stream.format.IsValid();
}

void WaveOutput::StartStream()
{
    const std::lock_guard lock(mutex);
    if (!IsRunning()) return;
    stream.refills = refillCallback != nullptr;
    StartFeeder();
}

void WaveOutput::QueueBlock(AudioBlock block)
{
    const std::lock_guard lock(mutex);
    if (!IsRunning()) return;
    Enqueue(std::move(block));
    StartFeeder();
}

bool WaveOutput::IsQueueDrained() const
{
    const std::lock_guard lock(mutex);
    return stream.queue.size() < 3;
}

void WaveOutput::Pause()
{
    const std::lock_guard lock(mutex);
    SetPaused(true);
}

void WaveOutput::Resume()
{
    const std::lock_guard lock(mutex);
    SetPaused(false);
}

void WaveOutput::SignalStop()
{
    const std::lock_guard lock(mutex);
    SetPaused(true);
    stream.stopping = true;
    wake.notify_all();
}

void WaveOutput::Stop()
{
    SignalStop();
    feeder.Join();
    Stream ended; // its device is closed after the lock is released
    const std::lock_guard lock(mutex);
    std::swap(ended, stream);
}

double WaveOutput::PlayedMilliseconds()
{
    const std::lock_guard lock(mutex);
    AdvanceClock();
    return stream.clock.Position() * 1000;
}

bool WaveOutput::IsFinished()
{
    const std::lock_guard lock(mutex);
    AdvanceClock();
    return !IsRunning() || (!stream.refills && stream.queue.empty() && IsPlayed(stream.written));
}

bool WaveOutput::IsSilent() const
{
    const std::lock_guard lock(mutex);
    return !stream.device;
}

bool WaveOutput::IsOutputLost() const
{
    const std::lock_guard lock(mutex);
    return stream.lost;
}

void WaveOutput::StartFeeder()
{
    if (!feeder.Handle()) feeder = CThread([this](std::stop_token) { Feed(); });
    wake.notify_all();
}

void WaveOutput::Feed()
{
    SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_HIGHEST);
    std::unique_lock lock(mutex);
    while (!stream.stopping) {
        AdvanceClock();
        const bool hasRoom = Seconds(stream.written) - stream.clock.Position() < secondsAhead;
        if (hasRoom && !stream.queue.empty())
            SendPiece();
        else if (!stream.pieceEnds.empty() && IsPlayed(stream.pieceEnds.front()))
            ReportPiece(lock);
        else if (hasRoom && stream.refills)
            Refill(lock);
        else if (stream.clock.paused || stream.pieceEnds.empty())
            wake.wait(lock);
        else
            wake.wait_for(lock, std::chrono::milliseconds(20));
    }
}

void WaveOutput::SendPiece()
{
    const AudioBlock& head = stream.queue.front();
    const uint32_t count = std::min(pieceFrames, head.frameCount - stream.readPos);
    if (stream.device && !stream.device->Write(head.Interleaved(stream.readPos, count))) LoseDevice();
    stream.pieceEnds.push_back(stream.written += count);
    if ((stream.readPos += count) < head.frameCount) return;
    stream.queue.pop_front();
    stream.readPos = 0;
}

void WaveOutput::ReportPiece(std::unique_lock<std::mutex>& lock)
{
    stream.pieceEnds.pop_front();
    lock.unlock();
    if (doneCallback) doneCallback();
    lock.lock();
}

void WaveOutput::Refill(std::unique_lock<std::mutex>& lock)
{
    AudioBlock block{stream.format};
    lock.unlock();
    const int result = refillCallback(block);
    lock.lock();
    if (result < 0)
        stream.refills = false;
    else if (block.frameCount)
        Enqueue(std::move(block));
    else if (!stream.stopping)
        wake.wait_for(lock, std::chrono::milliseconds(5));
}

void WaveOutput::Enqueue(AudioBlock block)
{
    static_cast<PcmFormat&>(block) = stream.format;
    if (block.frameCount) stream.queue.push_back(std::move(block));
}

void WaveOutput::SetPaused(bool paused)
{
    if (!IsRunning() || paused == stream.clock.paused) return;
    AdvanceClock();
    stream.clock.paused = paused;
    if (stream.device && !stream.device->SetPaused(paused)) LoseDevice();
    wake.notify_all();
}

void WaveOutput::AdvanceClock()
{
    if (!IsRunning()) return;
    const auto played = stream.device ? stream.device->PlayedFrames() : std::nullopt;
    stream.clock.Advance(Now(), Seconds(stream.written),
                         played ? std::optional(Seconds(*played)) : std::nullopt);
    if (stream.device && (!played || stream.clock.Stalled() > longestStall)) LoseDevice();
}

void WaveOutput::LoseDevice()
{
    stream.device.reset();
    stream.lost = true;
}
