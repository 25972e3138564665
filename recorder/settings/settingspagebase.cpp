/*
 * Fills a settings page when its window is created: the settings go into the members, from there
 * into the controls, and only then are controls without effect disabled.
 */
#include "recorder/settings/settingspagebase.h"

#include "recorder/resource.h"

SettingsPageBase::SettingsPageBase(int templateId, RecorderSettings& settings, HWND parent)
    : SkinDialog(templateId, parent), settings(settings)
{
    noCaption = true;
}

bool SettingsPageBase::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    LoadSettings();
    UpdateData(false);
    EnableControls();
    // For WM_INITDIALOG, false tells Windows not to set the focus, so a page inside another window
    // doesn't take it.
    return !noCaption;
}

void SettingsPageBase::EnableItems(std::initializer_list<int> ids, bool enable) const
{
    for (const int id : ids) EnableWindow(Item(id), enable);
}

void SetUpPercentSlider(SkinSlider& slider, int percent, HWND number)
{
    slider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    slider.SetRange(0, 100);
    slider.SetPosition(percent);
    slider.SetValueLabel(number);
}
