// Plays a stream of sound and reports its position. If there is no sound card, or it is removed, the stream
// continues silently at the same speed.
//
// A thread of this object fills the device one second ahead. Call OpenOutput, StartStream and Stop on the
// owner's thread. The other functions can be called on any thread, in any order, and never wait.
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

    // Set both functions before the stream starts. They run on the object's thread without a lock and must
    // not call Stop, which waits for them.
    //
    // Fills the empty block, which has the stream's format, with any number of frames. Returns a negative
    // number at the end of the stream, and 0 if there is no sound at the moment. It is then called again
    // after a short time.
    std::function<int(AudioBlock& block)> refillCallback;
    // Called after each part of at most 10240 frames has been played.
    std::function<void()> doneCallback;
    std::function<std::unique_ptr<OutputDevice>(const PcmFormat&)> openDevice = [](const PcmFormat& format) {
        return OpenSoundCard(format);
    };

    // Ends the previous stream. Returns 1, even without a sound card, or 0 for an invalid format.
    int OpenOutput(const PcmFormat& format);
    // Plays the sound from `refillCallback`. After a Pause, it fills the device and waits for Resume.
    void StartStream();
    // Plays a block after the previous ones. It must have the stream's format.
    void QueueBlock(AudioBlock block);

    void Pause();
    void Resume();
    // Stops the sound immediately and requests no more.
    void SignalStop();
    // Also waits for the thread and closes the device. The object can be opened again.
    void Stop();

    // Returns the time in the stream that is heard now. Use it as the clock for pictures. It stands still
    // during a pause, while there is nothing to play, and at the end.
    double PlayedMilliseconds();
    // Returns whether everything has been played: the queued blocks, and the stream up to its end. Also
    // returns true after Stop.
    bool IsFinished();
    // IsSilent: no sound card plays this stream. IsOutputLost: the sound card was removed.
    bool IsSilent() const;
    bool IsOutputLost() const;

    // Only tests and unused code call these.

    bool IsOpen() const;
    // Returns whether fewer than three blocks are waiting, so that the next one is needed.
    bool IsQueueDrained() const;

private:
    void Feed();
    // Hold the lock when you call these.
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

    // Everything that OpenOutput resets.
    struct Stream
    {
        PcmFormat format;
        std::unique_ptr<OutputDevice> device;
        std::deque<AudioBlock> queue;
        uint32_t readPos = 0;          // how many frames of the first block the device has
        int64_t written = 0;           // in frames
        std::deque<int64_t> pieceEnds; // of the parts that haven't been played yet
        PlayClock clock;
        bool refills = false, stopping = false, lost = false;
    };

    mutable std::mutex mutex;
    std::condition_variable wake;
    Stream stream;
    CThread feeder;
};
