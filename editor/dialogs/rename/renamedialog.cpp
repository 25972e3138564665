/*
 * Shows the old name and asks for a new one, with mostBytes as the limit of its field. The dialog
 * stays open after a name that is refused.
 */
#include "editor/dialogs/rename/renamedialog.h"

#include "common/text/strings.h"
#include "editor/dialogs/rename/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/resources.h"

RenameDialog::RenameDialog(HWND parent, CString old, size_t mostBytes)
    : SkinDialog(IDD_RENAME, parent), oldName(std::move(old))
{
    title = LoadText(IDS_TITLE_RENAME);
    Field(IDC_OLD_NAME, &oldName);
    Field(IDC_NEW_NAME, &newName, 0, double(mostBytes));
}

void RenameDialog::OnOK()
{
    if (!UpdateData(true)) return;
    // Trims before the test, so that a name of blanks counts as empty.
    newName = Trim(newName);
    if (newName.empty())
        AfxMessageBox(IDS_NAME_NEEDED);
    else
        EndDialog(IDOK);
}
