// Records a microphone into a file, whose extension sets the format, such as WAV or MP3. The file is playable
// however the recording ends. If there was no sound, no file is written and an existing one is kept.
//
// Use it on one thread. Another thread does the work.
#pragma once

#include "audio/capture/microphone.h"
#include "audio/capture/mutewatch.h"

class VoiceRecorder
{
public:
    // Waits for the thread, so a dialog keeps the recorder in a BackgroundPtr.
    ~VoiceRecorder();

    enum Fault
    {
        NoFault,
        DeviceUnusable,
        DeviceLost,
        NotWritten
    };

    // Ends the previous recording first. With a length above 0, the new one ends by itself.
    void Start(const CString& newPath, const MicrophoneSettings& microphone, int64_t lengthMs = 0);
    // Sound is dropped during a pause.
    void Pause(bool pause) { paused = pause; }
    // The file is complete when it returns. On a window's thread, first call RequestStop and wait with
    // messages until the recorder isn't running.
    void Stop() { worker = CThread(); }
    void RequestStop() { worker.RequestStop(); }
    // Ends the recording. The destructor deletes its file.
    void Discard();

    bool IsRunning() const { return worker.IsRunning(); }
    // These values remain until the next start.
    int64_t Milliseconds() const { return milliseconds; }
    bool IsMuted() const { return muteWatch.IsMuted(); }
    CString MuteNote() const { return muteWatch.Note(); } // after the end
    Fault GetFault() const { return fault; }
    const CString& Path() const { return path; }
    const CString& WriteFault() const { return writeFault; } // after NotWritten: the cause

private:
    Fault Record(const MicrophoneSettings& microphone, int64_t lengthMs, std::stop_token stop);

    CString path;
    bool isDiscarded = false;
    std::atomic<bool> paused = false;
    MuteWatch muteWatch;
    std::atomic<int64_t> milliseconds = 0;
    std::atomic<Fault> fault = NoFault;
    CString writeFault; // set before the fault
    CThread worker;
};

// Tells the user about a fault or a muted microphone after the recording. Does nothing if there was none.
void TellVoiceFault(const VoiceRecorder& recorder);
