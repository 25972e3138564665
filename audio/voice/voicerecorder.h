// Records a microphone into a file of the format that its name says, such as WAV or MP3. The file can be
// played whatever ends the recording; one that got no sound is not made, and leaves an older one alone.
//
// One thread calls it. The work is done by another.
#pragma once

#include "audio/capture/microphone.h"

class VoiceRecorder
{
public:
    enum Fault
    {
        NoFault,
        DeviceUnusable,
        DeviceLost,
        NotWritten
    };

    // Ends the recording before. With a length above 0 it ends by itself.
    void Start(const CString& path, const MicrophoneSettings& microphone, int64_t lengthMs = 0);
    // What is said meanwhile is left out.
    void Pause(bool pause) { paused = pause; }
    // The file is complete afterwards.
    void Stop() { worker = CThread(); }

    bool IsRunning() const { return worker.IsRunning(); }
    // These two stay until the next start.
    int64_t Milliseconds() const { return milliseconds; }
    Fault GetFault() const { return fault; }

private:
    Fault Record(const CString& path, const MicrophoneSettings& microphone, int64_t lengthMs,
                 std::stop_token stop);

    std::atomic<bool> paused = false;
    std::atomic<int64_t> milliseconds = 0;
    std::atomic<Fault> fault = NoFault;
    CThread worker;
};

// Says nothing for NoFault.
void TellVoiceFault(VoiceRecorder::Fault fault);
