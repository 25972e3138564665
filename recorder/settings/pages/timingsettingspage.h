// Sets the times of a scheduled recording. They are stored but not used.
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
    std::array<int, 4> times{}; // unsigned seconds since 1970
    bool startWithProgram = false, shutDown = false;
};
