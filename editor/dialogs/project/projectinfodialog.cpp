/*
 * Ties the dialog's text fields to the strings in info and its three buttons to their handlers.
 */
#include "editor/dialogs/project/projectinfodialog.h"

#include "editor/dialogs/project/resource.h"

ProjectInfoDialog::ProjectInfoDialog(HWND parent) : SkinDialog(IDD_PROJECT_INFO, parent)
{
    title = "Project information";
    // The control numbers must run on from IDC_INFO_NAME in the order of this list, because each
    // string takes the next one.
    int id = IDC_INFO_NAME;
    for (CString* text : {&info.name, &info.title, &info.type, &info.creationTime, &info.keyWords,
                          &info.description, &info.creator, &info.partner, &info.publisher, &info.phone,
                          &info.email, &info.webSite, &info.copyrights, &info.others})
        Field(id++, text);
    OnCommand(IDC_INFO_OK, &ProjectInfoDialog::OnOK);
    OnCommand(IDC_INFO_CANCEL, &ProjectInfoDialog::OnCancel);
    OnCommand(IDC_INFO_HELP, &ProjectInfoDialog::OnHelpButton);
}
