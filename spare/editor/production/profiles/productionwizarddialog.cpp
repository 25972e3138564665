/*
 * Leads through four pages that are all created at the start and of which one is visible at a
 * time. The choice on the first page decides the path: a built-in profile goes straight to the
 * last page, while an own profile or "Customize" passes through the two middle pages. ShowPage is
 * the one place that changes the current page, and it adapts the buttons to it. Both ways to
 * finish first save the three option pages to the settings files; saving as a profile then copies
 * the resulting prodconfig.dat into the profile, so this order matters.
 */
#include "spare/editor/production/profiles/profilefiles.h"
#include "spare/editor/production/profiles/productionwizarddialog.h"

#include "common/files/textfile.h"
#include "editor/places.h"

ProductionWizardDialog::ProductionWizardDialog(HWND parent) : SkinDialog(IDD_PRODUCTION_WIZARD, parent)
{
    title = "Production wizard";
    OnCommand(IDC_PW_NEXT, &ProductionWizardDialog::OnNext);
    OnCommand(IDC_PW_PREV, &ProductionWizardDialog::OnPrev);
    OnCommand(IDC_PW_COMPLETE, &ProductionWizardDialog::OnComplete);
    OnCommand(IDC_PW_SAVE, &ProductionWizardDialog::OnSave);
}

bool ProductionWizardDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    // All pages must exist before ShowPage, which shows or hides each of them.
    for (CDialog* page : pages) {
        page->Create(*this);
        SetWindowPos(*page, HWND_TOP, 0, 0, 0, 0,
                     SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // sets the tab order
    }
    ShowPage(0);
    // ShowPage has already set the focus. Returning true would let Windows move it to the first
    // control of the wizard.
    return false;
}

void ProductionWizardDialog::ShowPage(int index)
{
    // Callers may pass an index just outside the range: going back from page 0 asks for -1 and
    // stays on page 0.
    currentPage = std::clamp(index, 0, LastPage);
    CDialog& shown = *pages[currentPage];
    for (CDialog* page : pages) page->Show(page == &shown);
    // The focus moves into the page before buttons are hidden below, so that it can't remain on a
    // button that disappears, for example on Next when the last page opens.
    SetFocus(GetNextDlgTabItem(shown, nullptr, FALSE));

    const bool last = currentPage == LastPage;
    // Hidden buttons are disabled too, because the dialog's keyboard handling can still trigger a
    // hidden button by its access key.
    const auto offer = [this](int button, bool offered) {
        ShowWindow(Item(button), offered ? SW_SHOW : SW_HIDE);
        EnableWindow(Item(button), offered);
    };
    offer(IDC_PW_NEXT, !last);
    offer(IDC_PW_COMPLETE, last);
    // A built-in profile can't be changed, and its option pages were skipped, so there is nothing
    // to store under a name.
    offer(IDC_PW_SAVE, last && !profileListPage.IsBuiltInChosen());
    EnableWindow(Item(IDC_PW_PREV), currentPage > 0);
    // Keeps Enter on the button that is visible now.
    Send(DM_SETDEFID, last ? IDC_PW_COMPLETE : IDC_PW_NEXT);
}

// If a page can't be saved, the wizard stays open.
void ProductionWizardDialog::OnComplete()
{
    if (SaveAllPages()) EndDialog(IDOK);
}

void ProductionWizardDialog::OnSave()
{
    if (SaveAllPages()) SaveAsProfile();
}

// Stops at the first page that returns false. The pages before it have already been saved by then.
bool ProductionWizardDialog::SaveAllPages()
{
    return editConfigPage.SaveSettings() && othersPage.SaveSettings() && saveAsPage.SaveSettings();
}

// Must follow a successful SaveAllPages, because the settings are read back from the file that it
// has just written. They include the sections of the format dialogs, which use the same file.
void ProductionWizardDialog::SaveAsProfile()
{
    // Name and description are cleaned here already, so that SaveProfile checks and looks up the
    // name in the form in which it will be stored. A name of blanks becomes empty and is refused.
    // The size has the form "80 x 60".
    profileListPage.SaveProfile(
        {.name = ProfileField(editConfigPage.Setting<CString>(IDC_CONFIG_NAME)),
         .size = othersPage.Setting<CString>(IDC_OTHERS_WIDTH) + " x " +
                 othersPage.Setting<CString>(IDC_OTHERS_HEIGHT),
         .format = editConfigPage.Setting<int>(IDC_CONFIG_FORMAT),
         .description = ProfileField(editConfigPage.Setting<CString>(IDC_CONFIG_DESCRIPTION)),
         .settings = ReadTextFile(ProdConfigPath())});
}
