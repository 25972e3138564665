// The options of AVI output: it lists the video compressors and the audio drivers of the system.
#pragma once

#include <windows.h>
#include <mmreg.h>
#include <msacm.h>

#include "editor/production/spare/profiles/profileforms.h"

class AviSettingsDialog : public ProfileFormOf<IDD_AVI_SETTINGS>
{
public:
    explicit AviSettingsDialog(HWND parent = nullptr);

private:
    bool OnInitDialog() override;
    void ListVideoCompressors();
    void ListAudioDrivers();
    void OnFormatChanged();
    void ListDriverFormats(HACMDRIVER driver);

    CComboBox compressorCombo, formatCombo, propertiesCombo;
    std::vector<HACMDRIVERID> driverIds; // one for each entry of formatCombo
};
