// The base of the pages in the settings window. All pages edit the same RecorderSettings: LoadSettings copies
// a page's part of them into its controls, and SaveSettings copies it back when the user presses OK.
#pragma once

#include "recorder/settings/recordersettings.h"
#include "skin/itemrect.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class SettingsPageBase : public SkinDialog
{
public:
    SettingsPageBase(int templateId, RecorderSettings& settings, HWND parent = nullptr);

    // Called after UpdateData has read the controls. Returns false if a file could not be written.
    virtual bool SaveSettings() = 0;
    // Sets the members that the controls show.
    virtual void LoadSettings() = 0;
    // Returns whether "Cancel" would drop a longer text that the user has typed.
    virtual bool HasNewText() const { return false; }

protected:
    bool OnInitDialog() override;
    // Disables controls that have no effect with the current settings.
    virtual void EnableControls() {}

    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    void EnableItems(std::initializer_list<int> ids, bool enable) const;

    RecorderSettings& settings;
};

void SetUpPercentSlider(SkinSlider& slider, int percent, HWND number);
