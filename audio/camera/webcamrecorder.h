// Records a webcam, and a microphone with it, into an MP4 file. Pictures and sound are placed by the time at
// which they came, so both stay in step whatever their devices' clocks do. The file can be played whatever
// ends the recording; without a picture none is made.
//
// One thread calls it. The work is done by others.
#pragma once

#include <atomic>
#include <mutex>

#include "audio/camera/webcamcapture.h"
#include "audio/capture/soundsource.h"
#include "audio/captureparams.h"

class WebcamRecorder
{
public:
    ~WebcamRecorder() { Stop(); }

    // Returns at once. The film of a webcam alone begins with its first picture, one beside the screen with
    // Begin, which any thread may call. With a length above 0 it ends by itself.
    void Record(const CaptureParams& params, int64_t lengthMs = 0);
    void Begin();
    // The file is complete afterwards.
    void Stop();

    bool IsRunning() const { return worker.IsRunning(); }
    SharedCameraPicture Newest() const { return camera.Newest(); }
    // These stay until the next recording.
    int64_t Milliseconds() const { return milliseconds; }
    // When it has ended: the file, or no text when there is none, and what the user should be told.
    CString File() const { return milliseconds > 0 ? path : ""; }
    CString Faults() const;

private:
    bool WaitForBeginning(bool isAlone, std::stop_token stop);
    bool Write(const CaptureParams& params, int64_t lengthMs, std::stop_token stop);
    void CaptureSound(const CaptureParams& params, std::stop_token stop);
    Samples TakeSound(size_t most);

    CString path;
    std::atomic<int64_t> start = 0; // SteadyMicroseconds; 0 before the beginning
    std::atomic<int64_t> milliseconds = 0;
    std::atomic<bool> lostSound = false, failed = false;
    std::mutex soundLock;
    Samples sound; // in its place, and not written yet
    WebcamCapture camera;
    CThread listener, worker;
};

// The camera's share of the parameters; its frame rate follows from the quality.
CameraFormat CameraFormatOf(const CaptureParams& params);
