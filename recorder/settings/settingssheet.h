// The settings window of the recorder: a column of tabs, and the page of the selected one.
#pragma once

#include "recorder/settings/rangeselector.h"
#include "recorder/settings/settingspagebase.h"

class SettingsSheet : public SkinDialog
{
public:
    enum Tab
    {
        BasicTab,
        DestinationTab,
        ShortcutTab,
        TimestampTab,
        AudioTab,
        TimingTab,
        TextImageTab,
        TabCount
    };

    SettingsSheet(RecorderSettings& settings, RangeSelector& selector, Tab firstTab = BasicTab,
                  HWND parent = nullptr);

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override;

    void CreatePages();
    void ChooseTab(int buttonId);
    void ShowPage(int tab);

    const Tab firstTab;
    std::array<ImagePtr, TabCount> icons;
    std::array<FlatButton, TabCount> tabs;
    std::vector<std::unique_ptr<SettingsPageBase>> pages; // starts with those that have tabs
};
