// Makes one recording, from its first frame to the finished files. It has no window.
//
// The writer thread opens the file and starts the threads that capture pictures and sound. It ends after
// them. Only the destructor waits for these threads.
#pragma once

#include "recorder/capture/framecapture.h"
#include "audio/capture/mutewatch.h"
#include "recorder/capture/writing/partwriter.h"

// Tests can replace these sources. Empty members stand for the real devices.
struct SessionSources
{
    std::unique_ptr<PictureSource> pictures; // required
    std::unique_ptr<SoundSource> sound;
    std::shared_ptr<SessionClock> clock;
    std::function<double()> freeMegabytes;
    std::function<int64_t()> largestFile; // the number of bytes that the disk allows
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
    CStringArray files; // in our own format, even if it will be converted
    int frames = 0, missedFrames = 0;
    bool lostSound = false;
    bool hasOpenedSound = true;
    double secondsAway = 0; // while the window or the screen couldn't be seen
    CString writeFault;     // why it failed, if a file couldn't be written
    // Only known to the one who has made the session:
    CString muteNote;          // tells for how long the microphone has delivered no sound
    double secondsCovered = 0; // while other programs were in the recording of a window
    double secondsOfOtherMonitor = 0;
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

    // The settings must have been repaired and contain the path of the recording.
    RecordingSession(const RecorderSettings& settings, SessionSources sources);
    ~RecordingSession() { Stop(); }

    // Both are called on the session's threads: the first one at the first frame and when the recording ends
    // by itself, the second one while it is saved.
    std::function<void()> onChange = [] {};
    ProgressCallback onProgress = [](double) { return true; };

    void Start();
    void Pause();
    void Continue();
    void RecordOneFrame();
    void AddMark();
    // While the user draws on the screen, all keys and strokes are meant for the recorder.
    void IgnoreInput(bool ignore) { capture.IgnoreInput(ignore); }
    void Stop() { End(RecordingResult::Stopped); }

    State GetState() const;
    int64_t Milliseconds() { return clock.Now() / 1000; }
    bool IsSilent() const { return isSilent; } // because the microphone is missing at the moment
    // Returns for how long the picture has been standing still because its source can't be seen.
    double SecondsAway() const { return capture.SecondsAway(); }
    bool HasOpenedSound() const { return hasOpenedSound; } // and received samples
    bool IsMuted() const { return muteWatch.IsMuted(); }
    bool HasHeardSound() const { return muteWatch.HasHeardSound(); }
    // When everything has been saved: returns a message about long silences, or an empty text.
    CString MuteNote(bool wasShown = true) const { return muteWatch.Note(wasShown); }

    // Signalled when everything has been saved. Then the result is available.
    HANDLE Finished() const { return writerThread.Handle(); }
    const RecordingResult& Result() const { return result; }

    // Only tests and unused code call these.

    size_t UnwrittenFrames() { return queues.WaitingFrames(); }

private:
    void End(RecordingResult::Ending why);
    void Record();
    void WriteFrames(PartWriter& writer);
    bool HasRoomToComplete(const PartWriter& writer) const;
    void CaptureFrames();
    void CaptureSound();
    void WriteMarks();

    const RecorderSettings settings;
    SessionSources sources;
    SessionClock& clock;
    CaptureQueues queues;
    FrameCapture capture;
    std::atomic<bool> hasBegun = false, stop = false, soundIsReady = false;
    std::atomic<bool> isSilent = false, lostSound = false; // at the moment, and at any time
    std::atomic<bool> hasOpenedSound = false;
    MuteWatch muteWatch;
    std::atomic<RecordingResult::Ending> ending = RecordingResult::Stopped;
    std::mutex marksLock;
    CString marks;
    RecordingResult result;
    CThread writerThread;
};

// Returns the file next to a recording that lists the times marked by the user.
CString MarksFileOf(const CString& recording);
