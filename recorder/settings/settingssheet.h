// The settings window of the recorder: a column of tabs, and the page of the selected one.
#pragma once

#include "recorder/settings/rangeselector.h"
#include "recorder/settings/settingspagebase.h"
#include "skin/typingdialog.h"

class SettingsSheet : public TypingDialog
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
    bool HasNewText() override;

    void ChooseTab(int buttonId);
    void ShowPage(int tab);

    const Tab firstTab;
    std::array<ImagePtr, TabCount> icons;
    std::array<FlatButton, TabCount> tabs;
    // The window of a page is created when the user opens it for the first time.
    std::array<std::unique_ptr<SettingsPageBase>, TabCount> pages;
};
