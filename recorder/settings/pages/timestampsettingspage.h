// Sets the date and time that can be drawn on every frame: their place, font and colours.
#pragma once

#include "framework/commondialogs.h"
#include "recorder/settings/placement.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/controls/colorpickerbutton.h"

class TimestampSettingsPage : public SettingsPageBase
{
public:
    explicit TimestampSettingsPage(RecorderSettings& settings);

    bool SaveSettings() override;
    void LoadSettings() override;

private:
    void EnableControls() override;
    void OnPaint(const CDC& dc) override;
    void TakePreset();
    void SetFont();

    bool showTime = false, fillBackground = true;
    Placement placement;
    ChosenFont font;
    ColorPickerButton background;
};
