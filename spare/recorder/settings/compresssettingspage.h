// Sets the compression of pictures and sound in our own format. No tab shows this page.
#pragma once

#include "recorder/settings/settingspagebase.h"

class CompressSettingsPage : public SettingsPageBase
{
public:
    explicit CompressSettingsPage(RecorderSettings& settings, HWND parent = nullptr);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    int pictures = 0, sound = 0;
};
