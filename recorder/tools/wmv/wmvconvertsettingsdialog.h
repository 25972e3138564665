// Quality, frame rate and size for converting a recording to WMV. "Convert" keeps them for the next time.
#pragma once

#include "recorder/capture/writing/filmchoices.h"
#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

struct WmvConvertSettings
{
    enum SizeMode
    {
        OldSize,
        ZoomOut,
        FixedSize
    };

    bool qualityFirst = true, extendFrame = false;
    int extendTimes = 2;
    int sizeMode = OldSize;
    CString zoomFactor = "1/2";
    int width = 640, height = 480;
    bool fullyZoom = false; // else the picture keeps its shape inside the fixed size

    FilmChoices ChoicesFor(CSize recorded) const;
};

class WmvConvertSettingsDialog : public SkinDialog
{
public:
    WmvConvertSettingsDialog(const CString& iniPath, HWND parent);

    WmvConvertSettings chosen;

private:
    bool OnInitDialog() override;
    void OnOK() override;
    void TakeQuickSetting();
    void TakeNormalSize();
    void ShowSettings();
    void EnableControls();

    const CString iniPath;
    SkinListCtrl quickSettings;
    CComboBox factors, normalSizes;
};
