// Leads one recording after another from the Record button to the file for the editor, and keeps the panel
// out of its pictures.
#pragma once

#include "audio/camera/webcamrecorder.h"
#include "common/system/awake.h"
#include "recorder/app/recorderpanel.h"
#include "recorder/capture/recordingsession.h"
#include "recorder/settings/areaframe.h"

// What the settings would record now; empty for a window that is gone.
CRect RecordingArea(const RecorderSettings& settings);

class RecordingController
{
public:
    // `changed` is called on any thread when the state is another one.
    RecordingController(RecorderSettings& settings, RecorderPanel& panel, std::function<void()> changed)
        : settings(settings), panel(panel), changed(std::move(changed))
    {
    }

    RecorderState State() const;
    int64_t Milliseconds() const { return session ? session->Milliseconds() : 0; }
    RecordingSession* Session() const { return session.get(); }
    bool IsWebcamBeside() const { return webcam && webcam->IsRunning(); }
    // Why the webcam beside the screen has ended early; no text when it has not.
    CString WebcamFaults() const { return webcam && !webcam->IsRunning() ? webcam->Faults() : ""; }

    // The user is told when it cannot begin. Without a key that stops it, the panel stays.
    void Start(bool withSound, bool hasStopKey);
    // When the state has come to Saving. Returns what the editor gets, or nothing when the recorder goes on.
    std::optional<CString> Finish(bool preview, const CString& tempFolder);
    // Windows is about to end the program: returns the recording if it can be saved in time.
    CString FinishAtOnce();

private:
    void StartScreen(const RecorderSettings& used, bool hasStopKey);
    void StartWebcamBeside();
    void StartWebcamAlone(RecorderSettings used);
    void MakeSession(const RecorderSettings& used, std::unique_ptr<PictureSource> pictures);
    RecordingResult ResultAfterCameraFaults() const;
    CString WithWebcamFile(const CString& recording) const;
    bool IsRecordable(const CRect& area) const;
    void ShowArea(const CRect& area);
    void ClearTheView(const CRect& area, bool hasStopKey);
    void BringPanelBack();

    RecorderSettings& settings;
    RecorderPanel& panel;
    const std::function<void()> changed;
    AreaFrame frame;
    WebcamCapture camera;                 // in the place of the screen
    std::optional<WebcamRecorder> webcam; // beside it
    std::unique_ptr<RecordingSession> session;
    std::optional<StayAwake> awake; // while it records and saves
    CString previewed;
};
