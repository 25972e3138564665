// Records a microphone into a file, whose extension sets the format, such as WAV or MP3. The file is playable
// however the recording ends. If there was no sound, no file is written and an existing one is kept.
//
// Use it on one thread. Another thread does the work.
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

    // Ends the previous recording first. With a length above 0, the new one ends by itself.
    void Start(const CString& path, const MicrophoneSettings& microphone, int64_t lengthMs = 0);
    // Sound is dropped during a pause.
    void Pause(bool pause) { paused = pause; }
    // The file is complete when it returns.
    void Stop() { worker = CThread(); }

    bool IsRunning() const { return worker.IsRunning(); }
    // These values remain until the next start.
    int64_t Milliseconds() const { return milliseconds; }
    Fault GetFault() const { return fault; }
    const CString& WriteFault() const { return writeFault; } // after NotWritten: the cause

private:
    Fault Record(const CString& path, const MicrophoneSettings& microphone, int64_t lengthMs,
                 std::stop_token stop);

    std::atomic<bool> paused = false;
    std::atomic<int64_t> milliseconds = 0;
    std::atomic<Fault> fault = NoFault;
    CString writeFault; // set before the fault
    CThread worker;
};

// Shows a message for the user. Does nothing for NoFault.
void TellVoiceFault(const VoiceRecorder& recorder);
