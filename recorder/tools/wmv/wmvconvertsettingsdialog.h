// Sets the quality, frame rate and size for converting a recording to WMV. "Convert" stores them.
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
    bool fullyZoom = false; // false: keeps the shape of the picture within the selected size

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
