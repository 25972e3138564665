// Plays a stream of sound and says how far it has come. Without a sound card, or when the card disappears,
// the stream goes on in silence at the same pace.
//
// A thread of the object feeds the device, a second ahead. Open, start and Stop belong to the owner's
// thread; the rest may be called from any, in any order, and never waits for sound.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

#include "audio/outputdevice.h"
#include "audio/playclock.h"
#include "framework/thread.h"

class WaveOutput
{
public:
    WaveOutput() = default;
    WaveOutput(const WaveOutput&) = delete;
    ~WaveOutput() { Stop(); }

    // Both are set before the stream starts. They run on the feeding thread, with no lock held, and must not
    // call Stop; Stop waits for them.
    //
    // Fills the empty block, which has the stream's format, with any number of frames. The result is negative
    // at the end of the stream and 0 when there is nothing just now: it is then asked again shortly.
    std::function<int(AudioBlock& block)> refillCallback;
    // After each piece of at most 10240 frames that has been played.
    std::function<void()> doneCallback;
    std::function<std::unique_ptr<OutputDevice>(const PcmFormat&)> openDevice = [](const PcmFormat& format) {
        return OpenSoundCard(format);
    };

    // Ends the stream before. 1, also without a sound card; 0 for a format that makes no sense.
    int OpenOutput(const PcmFormat& format);
    bool IsOpen() const;
    // Plays what `refillCallback` gives. After a Pause it fills the device and waits for Resume.
    void StartStream();
    // Plays a block of the stream's format behind those before.
    void QueueBlock(AudioBlock block);
    // Fewer than three blocks wait: time for the next one.
    bool IsQueueDrained() const;

    void Pause();
    void Resume();
    // Silent at once, and nothing more is asked for.
    void SignalStop();
    // Also waits for the feeding thread and closes the device. The object can be opened again.
    void Stop();

    // The time within the stream that is heard now: the clock for pictures that go with it. It stands still
    // in a pause, while the stream has nothing to play, and at the end.
    double PlayedMilliseconds();
    // All has been played: the queued blocks, and the stream up to its end. True also when stopped.
    bool IsFinished();
    // No sound card plays this stream; `IsOutputLost` when one did and is gone.
    bool IsSilent() const;
    bool IsOutputLost() const;

private:
    void Feed();
    // These need the lock.
    void StartFeeder();
    void SendPiece();
    void ReportPiece(std::unique_lock<std::mutex>& lock);
    void Refill(std::unique_lock<std::mutex>& lock);
    void Enqueue(AudioBlock block);
    void SetPaused(bool paused);
    void AdvanceClock();
    void LoseDevice();
    bool IsRunning() const { return stream.format.IsValid() && !stream.stopping; }
    bool IsPlayed(int64_t frames) const { return stream.clock.Position() >= Seconds(frames); }
    double Seconds(int64_t frames) const { return double(frames) / stream.format.sampleRate; }

    // All that begins anew with OpenOutput.
    struct Stream
    {
        PcmFormat format;
        std::unique_ptr<OutputDevice> device;
        std::deque<AudioBlock> queue;
        uint32_t readPos = 0;          // frames of the first block that the device has
        int64_t written = 0;           // frames
        std::deque<int64_t> pieceEnds; // of those not played yet
        PlayClock clock;
        bool refills = false, stopping = false, lost = false;
    };

    mutable std::mutex mutex;
    std::condition_variable wake;
    Stream stream;
    CThread feeder;
};
