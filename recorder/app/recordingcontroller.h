// Controls each recording from the Record button to the finished file, and hides the panel from the recorded
// pictures.
#pragma once

#include "audio/camera/webcamrecorder.h"
#include "common/system/awake.h"
#include "common/system/progress.h"
#include "recorder/app/recorderpanel.h"
#include "recorder/app/unseenwindows.h"
#include "recorder/capture/recordingsession.h"
#include "recorder/settings/areaframe.h"

// Returns the area that the settings select, or an empty rectangle if the window no longer exists.
CRect RecordingArea(const RecorderSettings& settings);
// Shows the window above all others, which would be visible in its picture. Returns 0, or a text that tells
// why it can't be seen.
int BringToFront(const WindowPart& window);

// What is wrong with a recording at the moment.
struct RecordingFault
{
    CString text; // a line for the user
    enum Weight
    {
        Slight,  // The line in the panel is enough.
        Serious, // The panel appears for it, if it isn't in the recording.
        Urgent   // It is even worth a notification in the recording if nothing else can reach the user.
    } weight;
    bool operator==(const RecordingFault&) const = default;
};

class RecordingController
{
public:
    // `changed` can be called on any thread whenever the state has changed.
    RecordingController(RecorderSettings& settings, RecorderPanel& panel, std::function<void()> changed)
        : settings(settings), panel(panel), changed(std::move(changed))
    {
    }

    RecorderState State() const;
    int64_t Milliseconds() const { return session ? session->Milliseconds() : 0; }
    // Returns whether the recording was meant to have a microphone, but there is none.
    bool LacksMicrophone() const { return session && settings.recordSound && !hasMicrophone; }
    // Returns whether the microphone or the webcam doesn't work, whether the recorded window or screen can't
    // be seen or is covered, and whether the user may have forgotten a pause.
    std::vector<RecordingFault> Faults() const;
    // Call it if the panel couldn't appear for a fault, because it would be in the recording. The user is
    // then told at the end.
    void TellFaultsAtEnd() { hasUntoldFault = true; }

    HWND WindowInFront() const; // of the program that the user works with; it may be null
    // Tells the user if the recording can't start. If no hot key can stop it, the panel stays visible.
    void Start(bool withSound, bool hasStopKey);
    // Call the following ones only during a recording.
    void Stop() { session->Stop(); }
    void PauseOrContinue();
    void RecordOneFrame();
    void AddMark() { session->AddMark(); }
    void IgnoreInput(bool ignore) { session->IgnoreInput(ignore); }
    void ReturnKeyboard() const; // to the recorded program
    // Notices in which window the user works, and whether this goes on during a pause. Also notices when the
    // recording shows something else: other programs that cover the recorded window, or another monitor in
    // the place of the recorded one. Call it four times a second.
    void LookAtScreen();
    // Call it when the state is Saving. Returns what the editor gets, or nothing if the recorder continues.
    std::optional<CString> Finish(bool preview, const CString& tempFolder);
    // Called when Windows is about to end the program. Returns the recording if it can be saved in time.
    CString FinishAtOnce();

private:
    void Prepare(bool withSound, bool hasStopKey);
    void StartScreen(const RecorderSettings& used, bool hasStopKey);
    // Both tell the user about an obstacle.
    std::optional<CRect> ShowRecordedPart() const;
    bool StartWebcamBeside(const RecorderSettings& used, const std::shared_ptr<SessionClock>& clock);
    CString GiveUpWebcam(); // returns its faults
    void StartWebcamAlone(RecorderSettings used);
    void MakeSession(const RecorderSettings& used, SessionSources sources);
    // Returns why the additional webcam has stopped early, or an empty text.
    CString WebcamFaults() const { return webcam && !webcam->IsRunning() ? webcam->Faults() : ""; }
    bool ShowsOtherMonitor() const;
    RecordingResult ResultAfterCameraFaults() const;
    CString WebcamFiles() const;
    bool IsRecordable(const CRect& area) const;
    void ShowArea(const CRect& area);
    void ClearTheView(const CRect& area, bool hasStopKey);
    void BringPanelBack();

    RecorderSettings& settings;
    RecorderPanel& panel;
    const std::function<void()> changed;
    AreaFrame frame;
    WebcamCapture camera;                 // instead of the screen
    std::optional<WebcamRecorder> webcam; // in addition to the screen
    std::unique_ptr<RecordingSession> session;
    std::shared_ptr<JobProgress> saving;
    std::optional<LongJob> job;          // while it records and saves
    std::optional<UnseenWindows> unseen; // while it records the screen
    CString previewed;
    bool isPreparing = false; // until Start returns
    bool hasMicrophone = false;
    bool hasUntoldFault = false;
    HWND lastActive = nullptr; // of another program
    DWORD lastInput = 0;       // the time of the latest key or movement of the mouse
    int looksAtWork = 0;       // at the user who works during a pause
    bool isCovered = false;    // by another program or monitor
    int64_t coveredMilliseconds = 0, lastLook = 0;
    CStringArray recordedMonitors, otherMonitors; // at the start of the recording
    bool knowsStopKey = false;                    // the user has seen it since the start of the program
};
