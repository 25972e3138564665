// Records the webcam to a new MP4 file in the folder for clips. As a separate window, it closes after the
// recording, and `outputPath` contains the file after IDOK. As part of a page, it adds each recording to the
// clip box.
#pragma once

#include "audio/camera/cameraview.h"
#include "audio/camera/webcamrecorder.h"
#include "editor/panels/pagehost.h"
#include "skin/skindialog.h"

class WebcamRecordDialog : public SkinDialog
{
public:
    static constexpr char Name[] = "Record Camera";

    // With a parent, it is a separate window.
    explicit WebcamRecordDialog(PageHost& host, HWND parent = nullptr);

    void PlaceOn(const CRect& page) { Move(page); }
    // Stops the recording if there is one. Waits until it is saved, while the windows keep working.
    void Stop();
    // Makes a waiting Stop return at once. The recording is saved as soon as its devices and its disk
    // respond.
    void StopWaiting();
    bool IsRecording() const { return isRecording; }

    CString outputPath;

private:
    enum Duration
    {
        Manual,
        EndOfClip,
        EndOfVideo
    };

    bool OnInitDialog() override;
    void StretchView();
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}
    void OnCancel() override;
    void OnCloseButton() override { OnCancel(); }

    void LoadCamera();
    void ChooseCamera();
    void StartOrStop();
    std::optional<int64_t> ChosenLength() const;
    void Follow();
    void ShowState();

    PageHost& host;
    CaptureParams params{.outputMode = CaptureParams::WebcamAlone, .sampleRate = 44100, .channels = 2};
    bool hasUnsavedCamera = false; // because the settings could not be written
    int duration = Manual;
    bool isRecording = false, isSaving = false;
    CameraView view;
    BackgroundPtr<WebcamRecorder> recorder = MakeBackground<WebcamRecorder>();
};
