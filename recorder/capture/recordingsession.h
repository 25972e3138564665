// One recording, from its first frame to its finished files. It has no window.
//
// The writer thread opens the file, starts the threads that capture pictures and sound, and ends after them.
// No call waits for any of them, but the destructor.
#pragma once

#include "recorder/capture/framecapture.h"
#include "audio/capture/soundsource.h"
#include "recorder/capture/writing/partwriter.h"

// What is left empty is the real thing.
struct SessionSources
{
    std::unique_ptr<PictureSource> pictures; // always given
    std::unique_ptr<SoundSource> sound;
    TimeSource time;
    std::function<double()> freeMegabytes;
    TargetMaker makeTarget;
};

struct RecordingResult
{
    enum Ending
    {
        Stopped,
        WindowClosed,
        DiskFull,
        Failed
    } ending = Stopped;
    CStringArray files; // in our own format also where another is to be made from it
    int frames = 0, missedFrames = 0;
    bool lostSound = false;
};

class RecordingSession
{
public:
    enum State
    {
        Preparing,
        Recording,
        Paused,
        Saving
    };

    // The settings are repaired ones, and name the recording's path.
    RecordingSession(const RecorderSettings& settings, SessionSources sources);
    ~RecordingSession() { Stop(); }

    // Both are called on the session's threads: when the first frame is taken and when it ends by itself, and
    // while it saves.
    std::function<void()> onChange = [] {};
    ProgressReport onProgress = [](double) {};

    void Start();
    void Pause();
    void Continue();
    void RecordOneFrame();
    void AddMark();
    // While the user draws on the screen, all keys are meant for the recorder.
    void IgnoreKeys(bool ignore) { capture.IgnoreKeys(ignore); }
    void Stop() { End(RecordingResult::Stopped); }

    State GetState() const;
    int64_t Milliseconds() { return clock.Now() / 1000; }
    size_t UnwrittenFrames() { return queues.WaitingFrames(); }
    bool HasLostSound() const { return lostSound; }

    // Signalled when everything is saved; the result is there from then on.
    HANDLE Finished() const { return writerThread.Handle(); }
    const RecordingResult& Result() const { return result; }

private:
    void End(RecordingResult::Ending why);
    void Record();
    void WriteFrames(PartWriter& writer);
    void CaptureFrames();
    void CaptureSound();
    void WriteMarks();

    const RecorderSettings settings;
    SessionSources sources;
    SessionClock clock;
    CaptureQueues queues;
    FrameCapture capture;
    std::atomic<bool> hasBegun = false, stop = false, lostSound = false;
    std::atomic<RecordingResult::Ending> ending = RecordingResult::Stopped;
    std::mutex marksLock;
    CString marks;
    RecordingResult result;
    CThread writerThread;
};

// The file beside a recording that lists the times which the user has marked.
CString MarksFileOf(const CString& recording);
