// Lists the webcams and shows the selected one. Ok stores the camera, its frame size, the quality and the
// sound setting in the parameters. If their frame width is above 0, they are also the initial selection. A
// newly selected camera gets the normal quality.
#pragma once

#include "audio/camera/cameraview.h"
#include "audio/captureparams.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class CameraSelectDialog : public SkinDialog
{
public:
    CameraSelectDialog(CaptureParams& params, const CString& caption, HWND parent = nullptr);

    bool offersSound = true; // Only the recorder has this check box.

private:
    static constexpr int NormalQuality = 1;

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override;
    void FillList();
    void TakeSelectedRow();
    void Choose(int row, CSize size);
    void Preview() { StartCamera(ChosenSize()); }
    void StartCamera(CSize size);
    void Follow();
    CSize ChosenSize() const;

    CaptureParams& params;
    int device = -1, quality;
    bool withSound;
    CStringArray names;       // of the list of webcams
    std::vector<CSize> sizes; // of the list of resolutions
    SkinListCtrl list;
    CComboBox resolutions;
    CameraView view;
    WebcamCapture camera;
};
