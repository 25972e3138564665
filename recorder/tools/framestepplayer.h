// Plays the sound of a recording or film, and serves as the clock for its pictures. It also works for files
// without sound.
#pragma once

#include "audio/waveoutput.h"
#include "framework/text.h"

class FrameStepPlayer
{
public:
    // Opens a file at its start, paused.
    void Open(const CString& path, int64_t lengthMs);
    // Closes the file.
    void Close();

    // Continues or pauses.
    void TogglePause();
    bool IsRunning() const { return isRunning; }
    // Positions are in milliseconds. Seeking doesn't pause.
    void SeekTo(int64_t position);
    int64_t GetPosition(); // can be called on any thread
    bool IsComplete() { return GetPosition() >= length; }

private:
    void Start();

    using Samples = std::vector<int16_t>;
    std::function<void(int64_t position, Samples& samples)> read; // empty if the file has no sound
    std::atomic<int64_t> length = 0, start = 0;
    bool isRunning = false;
    WaveOutput output;
};
