// Plays a stream of sound for a window, which never waits for the sound card or the source of the sound. Use
// it on the window's thread.
#pragma once

#include "audio/waveoutput.h"

class BackgroundOutput
{
public:
    BackgroundOutput() = default;
    BackgroundOutput(const BackgroundOutput&) = delete;
    ~BackgroundOutput() { Stop(); }

    // Replaces the previous stream. The functions are those of a WaveOutput. They must own what they use,
    // because they may still be running after Stop.
    void Start(const PcmFormat& format, decltype(WaveOutput::refillCallback) refill,
               decltype(WaveOutput::openDevice) openDevice);
    void Stop();
    void SetPaused(bool paused);

    bool IsStarted() const { return stream != nullptr; }
    // Returns null until the sound card is open.
    WaveOutput* Playing() const { return stream && stream->isPlaying ? &stream->output : nullptr; }

private:
    struct Stream
    {
        WaveOutput output;
        std::mutex lock; // of the following members
        bool isPaused = false, isStopped = false;
        std::atomic<bool> isPlaying = false;
    };
    std::shared_ptr<Stream> stream;
};
