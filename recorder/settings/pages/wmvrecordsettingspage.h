// Sets the format, quality and size of films that are recorded directly to WMV. It is a separate dialog.
#pragma once

#include "recorder/settings/settingspagebase.h"
#include "recorder/settings/settingssection.h"

class WmvRecordSettingsPage : public SkinDialog
{
public:
    explicit WmvRecordSettingsPage(const RecorderSettings& settings, HWND parent = nullptr);

private:
    bool OnInitDialog() override;
    void OnOK() override;

    SettingsSection Section();
    void Load();
    bool Save();
    void ShowDefaults();
    void ShowValues();
    void TakeQualityLevel(int id);
    void TakeCommonSize();
    void ShowNote();

    struct Values
    {
        int kind = 0, definition = 100, encodeVoice = 1, highQuality = 0, quality = 50;
        int sizeRule = 0, ratio = 0;
        CString width, height;
    };

    const RecorderSettings& settings;
    Values values;
    SkinSlider qualitySlider;
};
