// The work of the capture thread. It delivers a frame for each point in time that the frame rate requires,
// even if the screen can't be captured fast enough. So pictures and sound stay in sync on slow computers.
#pragma once

#include <atomic>

#include "recorder/capture/capturequeues.h"
#include "recorder/capture/picturesource.h"
#include "audio/capture/sessionclock.h"
#include "recorder/capture/timestamppainter.h"

class FrameCapture
{
public:
    FrameCapture(const RecorderSettings& settings, PictureSource& source, SessionClock& clock,
                 CaptureQueues& queues);

    // Captures the first frame and starts the clock. Returns false if there isn't enough memory.
    bool Begin();
    // Runs until `stop` is set. Returns false if it ended because the source no longer exists.
    bool Run(const std::atomic<bool>& stop);

    // Captures a single frame during a pause. It can be called on any thread.
    void AskForOneFrame() { ++framesAskedFor; }
    void IgnoreInput(bool ignore) { input.isIgnored = ignore; }

    int FrameCount() const { return next; }
    // Returns how many frames repeat the previous one because the computer was too slow.
    int MissedFrames() const { return missed; }
    // Return for how long the source can't be seen at the moment, and how long it couldn't altogether.
    double SecondsAway() const { return framesAway / settings.frameRate; }
    double AllSecondsAway() const { return allFramesAway / settings.frameRate; }

private:
    int64_t TimeOf(int frame) const { return TimeOfFrame(frame, settings.frameRate); }
    void Wait(int64_t microseconds) const;
    bool GrabFrame();
    void Push(SharedCanvas picture);

    const RecorderSettings& settings;
    PictureSource& source;
    SessionClock& clock;
    CaptureQueues& queues;
    PicturePool pool;
    InputWatcher input;
    TimeStampPainter timeStamp;
    CHandle timer;
    SharedCanvas last;
    std::atomic<int> framesAskedFor = 0;
    int next = 0, missed = 0;
    bool isAskedFor = false; // the next frame, during a pause
    // The screen shows something else than the source, such as a minimised window.
    bool isAway = false;
    std::atomic<int> framesAway = 0; // since then
    int allFramesAway = 0;
};
