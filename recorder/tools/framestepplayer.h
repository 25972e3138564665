// Plays the sound of a recording or film, and tells the place in it that is heard: the clock for whoever
// shows its pictures. A silent one keeps its time, too.
#pragma once

#include "audio/waveoutput.h"
#include "framework/text.h"

class FrameStepPlayer
{
public:
    // It then stands at the start.
    void Open(const CString& path, int64_t lengthMs);
    // Lets go of the file.
    void Close();

    // Goes on or pauses.
    void TogglePause();
    bool IsRunning() const { return isRunning; }
    // In milliseconds. It goes on playing when it did.
    void SeekTo(int64_t position);
    int64_t GetPosition();
    bool IsComplete() { return GetPosition() >= length; }

private:
    void Start();

    using Samples = std::vector<int16_t>;
    std::function<void(int64_t position, Samples& samples)> read; // none for a silent file
    int64_t length = 0, start = 0;
    bool isRunning = false;
    WaveOutput output;
};
