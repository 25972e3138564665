#include "spare/editor/production/profiles/flashsettingsdialog.h"

#include "common/text/strings.h"
#include "editor/places.h"
#include "recfile/data/datafiles.h"

FlashSettingsDialog::FlashSettingsDialog(HWND parent) : SkinDialog(IDD_FLASH_SETTINGS, parent)
{
    title = "Flash Settings";
    Control(IDC_FLASH_TABS, tabControl);
    OnNotify(IDC_FLASH_TABS, TCN_SELCHANGE, &FlashSettingsDialog::OnTabChanged);
}

bool FlashSettingsDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    const CStringArray titles =
        SplitStringToList(ReadDataFileText(Places().programFolder + "\\flstabs.dat"), "\r\n");
    for (size_t i = 0; i < pages.size(); ++i) {
        if (i < titles.size()) tabControl.Add(titles[i]);
        pages[i]->Create(*this);
        pages[i]->LoadSettings();
        SetWindowPos(*pages[i], tabControl, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // sets the tab order
    }
    // Only shows the tabs of the control and the line below them.
    CRect strip = tabControl.RectInParent(), tab;
    tabControl.Send(TCM_GETITEMRECT, 0, LPARAM(&tab));
    strip.bottom = strip.top + tab.bottom + 1;
    tabControl.Move(strip);
    OnTabChanged();
    return true;
}

void FlashSettingsDialog::OnTabChanged()
{
    const FormDialog* const shown = pages[std::max(tabControl.Selected(), 0)];
    for (FormDialog* page : pages) page->Show(page == shown);
}

// Only the first page can contain invalid values. In that case, nothing has been saved.
void FlashSettingsDialog::OnOK()
{
    for (size_t i = 0; i < pages.size(); ++i) {
        if (pages[i]->SaveSettings()) continue;
        tabControl.Select(int(i));
        return OnTabChanged();
    }
    EndDialog(IDOK);
}
