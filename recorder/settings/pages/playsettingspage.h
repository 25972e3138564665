// Sets how the player shows a recording. It is a separate dialog, not a page with a tab.
#pragma once

#include "common/files/playerwindowsettings.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/controls/colorpickerbutton.h"

class PlaySettingsPage : public SettingsPageBase
{
public:
    explicit PlaySettingsPage(RecorderSettings& settings, HWND parent = nullptr);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void OnOK() override;
    void EnableControls() override;
    void ChooseImage();
    void ShowDefaults();
    void ShowWindowSettings();

    PlayerWindowSettings player;
    bool hasImage = false;
    std::array<bool, 9> options{};
    ColorPickerButton background;
};
