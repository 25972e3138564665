// Sets how the player shows one recording, or all new ones. It is a separate dialog, not a page with a tab.
#pragma once

#include "common/files/playerwindowsettings.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/controls/colorpickerbutton.h"

class PlaySettingsPage : public SettingsPageBase
{
public:
    // With `recording`, it shows and changes these settings. Otherwise, it does so with the recorder's
    // settings for new recordings.
    explicit PlaySettingsPage(RecorderSettings& settings, HWND parent = nullptr,
                              PlayerWindowSettings* recording = nullptr);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void OnOK() override;
    void EnableControls() override;
    void ChooseImage();
    void ShowDefaults();
    void ShowWindowSettings();

    PlayerWindowSettings* const recording;
    PlayerWindowSettings player;
    bool hasImage = false;
    std::array<bool, 9> options{};
    ColorPickerButton background;
};
