// A page of the settings sheet. It shows its part of the record, and changes nothing before it is told to
// save.
#pragma once

#include "recorder/settings/recordersettings.h"
#include "skin/itemrect.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class SettingsPageBase : public SkinDialog
{
public:
    SettingsPageBase(int templateId, RecorderSettings& settings, HWND parent = nullptr);

    // After UpdateData has taken the values from the controls. False when a file could not be written.
    virtual bool SaveSettings() = 0;
    // Fills the members that the controls show.
    virtual void LoadSettings() = 0;

protected:
    bool OnInitDialog() override;
    // Greys what the choices on the page leave without meaning.
    virtual void EnableControls() {}

    bool IsChecked(int id) const { return IsDlgButtonChecked(*this, id) == BST_CHECKED; }
    void EnableItems(std::initializer_list<int> ids, bool enable) const;

    RecorderSettings& settings;
};

void SetUpPercentSlider(SkinSlider& slider, int percent, HWND number);
