// Shows a single page of the settings as a dialog.
#pragma once

#include "recorder/settings/settingspagebase.h"

class SettingsPageDialog : public SkinDialog
{
public:
    SettingsPageDialog(SettingsPageBase& page, const CString& title, HWND parent);

private:
    bool OnInitDialog() override;
    void OnOK() override;

    SettingsPageBase& page;
};
