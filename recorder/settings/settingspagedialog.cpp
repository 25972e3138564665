/*
 * Hosts one settings page in a dialog of its own: the page is created as a child, moved to a
 * placeholder, and read and saved on OK.
 */
#include "recorder/settings/settingspagedialog.h"

#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/resource.h"

SettingsPageDialog::SettingsPageDialog(SettingsPageBase& page, const CString& newTitle, HWND parent)
    : SkinDialog(IDD_SETTINGS_PAGE, parent), page(page)
{
    title = newTitle;
}

bool SettingsPageDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    page.Create(*this);
    page.Move(ItemRect(*this, IDC_PAGE_PLACE));
    page.Show();
    return true;
}

void SettingsPageDialog::OnOK()
{
    // Keeps the dialog open, with nothing saved, if the controls could not be read.
    if (!page.UpdateData(true)) return;
    if (!page.SaveSettings()) AfxMessageBox(LoadText(IDS_SETTINGS_NOT_SAVED) + TakeWriteFault());
    EndDialog(IDOK);
}
