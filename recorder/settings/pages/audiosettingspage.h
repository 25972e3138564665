// How sound is recorded: its form, its device and its volume.
#pragma once

#include "recorder/settings/settingspagebase.h"

class AudioSettingsPage : public SettingsPageBase
{
public:
    explicit AudioSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void ChooseSource();
    void TakeDevice(int command);
    void ShowSource();

    int bitsIndex = 0, rateIndex = 0;
    bool clickSound = false, playMicrophone = false;
    CString device, source;
    CStringArray offeredDevices;
    SkinSlider volume;
};
