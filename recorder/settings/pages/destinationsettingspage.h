// Selects what is recorded: the screen, a part of it, a window or the webcam.
#pragma once

#include "recorder/settings/rangeselector.h"
#include "recorder/settings/settingspagebase.h"
#include "recorder/settings/windowfinder.h"

class DestinationSettingsPage : public SettingsPageBase
{
public:
    DestinationSettingsPage(RecorderSettings& settings, RangeSelector& selector);
    ~DestinationSettingsPage() override { Destroy(); }

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void EnableControls() override;
    LRESULT OnDestroy(WPARAM, LPARAM);
    void ChooseMode(int id);
    void ShowRangeSelector();
    void SetWebcam();
    void TakeWindow(HWND window);
    void ShowChoices();
    void OpenTimeSettings();

    RangeSelector& selector;
    WindowFinder finder;
    int mode = CaptureFullScreen, rotation = 0;
    std::array<bool, 7> options{};
    int x = 0, y = 0, width = 0, height = 0; // the recorded area
};
