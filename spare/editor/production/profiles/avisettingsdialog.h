// Sets the options of AVI output. It lists the video compressors and audio drivers of the system.
#pragma once

#include <windows.h>
#include <mmreg.h>
#include <msacm.h>
#include <uuids.h>

#include "spare/editor/production/profiles/profileforms.h"

class AviSettingsDialog : public ProfileFormOf<IDD_AVI_SETTINGS>
{
public:
    explicit AviSettingsDialog(HWND parent = nullptr);

    // The dialog itself doesn't use these functions.
    void ListAudioCompressors() { ListCompressors(CLSID_AudioCompressorCategory, formatCombo); }
    // Lists all formats of one type, such as WAVE_FORMAT_PCM.
    void ListFormatsOfTag(WORD tag);
    // Asks the user for an MP3 format with 22050 Hz.
    std::optional<WAVEFORMATEX> ChooseMp3Format();

private:
    bool OnInitDialog() override;
    void ListCompressors(const CLSID& category, CComboBox& combo);
    void ListAudioDrivers();
    void OnFormatChanged();
    void ListDriverFormats(HACMDRIVER driver, WORD tag = WAVE_FORMAT_UNKNOWN);

    CComboBox compressorCombo, formatCombo, propertiesCombo;
    std::vector<HACMDRIVERID> driverIds; // one for each entry of formatCombo
};
