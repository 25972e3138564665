// The work of the capture thread: a frame for every moment that the rate asks for, also when the screen
// cannot be grabbed in time. So picture and sound stay together however slow the computer is.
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

    // Starts the clock with the first frame. False when there is no memory for it.
    bool Begin();
    // Until it is stopped. False when it ended because the source is gone.
    bool Run(const std::atomic<bool>& stop);

    // While the clock stands. Any thread may ask.
    void AskForOneFrame() { ++framesAskedFor; }
    void IgnoreKeys(bool ignore) { input.ignoresKeys = ignore; }

    int FrameCount() const { return next; }
    // Those that repeat the one before only because the computer was too slow.
    int MissedFrames() const { return missed; }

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
};
