// Records the webcam into a new MP4 file of the temporary folder. As a window it ends with the recording:
// after IDOK `outputPath` names it. As part of a page it hands each one to the clip box.
#pragma once

#include "audio/camera/cameraview.h"
#include "audio/camera/webcamrecorder.h"
#include "editor/panels/pagehost.h"
#include "skin/skindialog.h"

class WebcamRecordDialog : public SkinDialog
{
public:
    static constexpr char Name[] = "Record Camera";

    // With a parent it is a window over that one.
    explicit WebcamRecordDialog(PageHost& host, HWND parent = nullptr);

    void PlaceOn(const CRect& page) { Move(page); }
    // Ends the recording, if there is one.
    void Stop();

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

    void ChooseCamera();
    void StartOrStop();
    std::optional<int64_t> ChosenLength() const;
    void Follow();
    void ShowState();

    PageHost& host;
    CaptureParams params{.outputMode = CaptureParams::WebcamAlone, .sampleRate = 44100, .channels = 2};
    int duration = Manual;
    bool isRecording = false;
    CameraView view;
    WebcamRecorder recorder;
};
