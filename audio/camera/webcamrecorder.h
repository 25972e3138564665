// Records a webcam, optionally with a microphone, into an MP4 file. Pictures and sound are positioned by the
// time of their arrival, so they stay in sync even if the clocks of their devices differ. The file is
// playable however the recording ends. Without any picture, no file is written.
//
// Use it on one thread. Other threads do the work.
#pragma once

#include <atomic>
#include <mutex>

#include "audio/camera/webcamcapture.h"
#include "audio/capture/mutewatch.h"
#include "audio/capture/sessionclock.h"
#include "audio/captureparams.h"
#include "common/files/drives.h"

class WebcamFilm;

class WebcamRecorder
{
public:
    // Waits for the threads, so a dialog keeps the recorder in a BackgroundPtr.
    ~WebcamRecorder();

    // Returns at once. A recording that accompanies another one starts, pauses and continues with its clock.
    // It also goes on while the camera is missing.
    // Without a clock, it starts when the camera and the microphone are ready. With a length above 0, it ends
    // by itself.
    void Record(const CaptureParams& params, int64_t lengthMs = 0,
                std::shared_ptr<SessionClock> newClock = nullptr);
    // The file is complete when it returns. On a window's thread, first call RequestStop and wait for the
    // handle while the windows keep working.
    void Stop();
    void RequestStop() { worker.RequestStop(); }
    HANDLE Finished() const { return worker.Handle(); }
    // Ends the recording. The destructor deletes its file.
    void Discard();

    bool IsRunning() const { return worker.IsRunning(); }
    SharedCameraPicture Newest() const { return camera.Newest(); }
    // Returns whether there are pictures, and the microphone is open or can't be opened.
    bool IsReady() const { return soundIsReady && camera.Newest(); }
    bool IsSilent() const { return isSilent; }             // because the microphone is missing at the moment
    bool HasOpenedSound() const { return hasOpenedSound; } // and received samples
    bool IsMuted() const { return muteWatch.IsMuted(); }
    bool HasHeardSound() const { return muteWatch.HasHeardSound(); }
    CString MuteNote(bool wasShown = true) const { return muteWatch.Note(wasShown); } // after the end
    bool IsCameraAway() const { return camera.IsAway(); }
    // These values remain until the next recording.
    int64_t Milliseconds() const { return milliseconds; }
    // After the end: the path of the file, or an empty text if there is none, and a message for the user,
    // which is the same for every call.
    CString File() const { return milliseconds > 0 ? path : ""; }
    CString Faults() const;
    // Returns the other files of a film that was too large for one.
    const CStringArray& FurtherParts() const { return furtherParts; }

    decltype(&LargestFileIn) largestFileIn = LargestFileIn; // Tests replace it.

private:
    bool WaitForBeginning(std::stop_token stop);
    bool Write(const CaptureParams& params, int64_t lengthMs, std::stop_token stop);
    bool OpenNextPart(WebcamFilm& film, const CaptureParams& params);
    void CaptureSound(const CaptureParams& params, std::stop_token stop);
    Samples TakeSound(size_t most);

    CString path;
    CStringArray furtherParts; // if the film is too large for one file; set before the worker ends
    bool isDiscarded = false;
    std::shared_ptr<SessionClock> clock;
    bool isAlone = false; // The clock is its own.
    std::atomic<int64_t> milliseconds = 0;
    std::atomic<bool> isSilent = false, lostSound = false, hasOpenedSound = false, failed = false;
    std::atomic<bool> soundIsReady = false;   // or there is none
    std::atomic<bool> wasAwayForLong = false; // the camera
    CString writeFault;                       // the cause; set before the worker ends
    MuteWatch muteWatch;
    std::mutex soundLock;
    Samples sound; // already aligned, but not yet written
    WebcamCapture camera;
    CThread listener, worker;
};

// Returns the camera's part of the parameters. The quality determines the frame rate.
CameraFormat CameraFormatOf(const CaptureParams& params);
