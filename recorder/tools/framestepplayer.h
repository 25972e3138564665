// Plays the sound of a recording or film, and serves as the clock for its pictures. It also works for files
// without sound.
#pragma once

#include "audio/backgroundoutput.h"
#include "common/system/awake.h"
#include "framework/text.h"

class FrameStepPlayer
{
public:
    // Opens a file at its start, paused. Without its sound, it only serves as the clock.
    void Open(const CString& path, int64_t lengthMs, bool withSound = true);
    // Closes the file. Like seeking, this doesn't wait for the thread that reads it.
    void Close();

    // Continues or pauses.
    void TogglePause();
    bool IsRunning() const { return awake.has_value(); }
    // Positions are in milliseconds. Seeking doesn't pause.
    void SeekTo(int64_t position);
    int64_t GetPosition();
    bool IsComplete() { return GetPosition() >= length; }

    decltype(WaveOutput::openDevice) openDevice = WaveOutput().openDevice; // tests replace the sound card

private:
    void Start();

    struct Sound;
    std::shared_ptr<Sound> sound; // null if the file has none
    int64_t length = 0, start = 0;
    std::optional<StayAwake> awake; // while it runs
    BackgroundOutput output;
};
