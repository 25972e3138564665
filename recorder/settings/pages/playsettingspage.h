// How the player shows a recording: a dialog of its own, not a page of the sheet.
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
