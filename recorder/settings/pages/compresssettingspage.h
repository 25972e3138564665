// How the pictures and the sound of our own format are packed. No tab shows this page.
#pragma once

#include "recorder/settings/settingspagebase.h"

class CompressSettingsPage : public SettingsPageBase
{
public:
    explicit CompressSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    int pictures = 0, sound = 0;
};
