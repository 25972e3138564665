// The period of a timer recording. It is only kept.
#pragma once

#include "framework/controls.h"
#include "recorder/settings/settingspagebase.h"
#include "recorder/settings/settingssection.h"

class TimingSettingsPage : public SettingsPageBase
{
public:
    explicit TimingSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    SettingsSection Section();

    std::array<CDateTimeCtrl, 4> pickers;
    std::array<int, 4> times{}; // seconds since 1970, without a sign
    bool startWithProgram = false, shutDown = false;
};
