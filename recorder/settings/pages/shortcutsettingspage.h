// Sets a hot key for each action of the recorder.
#pragma once

#include "framework/controls.h"
#include "recorder/settings/settingspagebase.h"

class ShortcutSettingsPage : public SettingsPageBase
{
public:
    explicit ShortcutSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void CheckDuplicateKey();

    std::array<CComboBox, HotKeyCount> lists;
    HotKeys keys;
};
