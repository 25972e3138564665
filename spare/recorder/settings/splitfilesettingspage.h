// Chooses after what size or duration a recording continues in a new file.
#pragma once

#include "recorder/settings/settingspagebase.h"
#include "recorder/settings/settingssection.h"

class SplitFileSettingsPage : public SettingsPageBase
{
public:
    explicit SplitFileSettingsPage(RecorderSettings& settings, HWND parent = nullptr);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    SettingsSection Section();

    int rule = 0, megabytes = 100, minutes = 60;
};
