// Asks for a new name in place of an old one.
#pragma once

#include "skin/skindialog.h"

class RenameDialog : public SkinDialog
{
public:
    RenameDialog(HWND parent, CString oldName);

    CString newName; // after IDOK: not empty, and without blanks around it

private:
    void OnOK() override;

    CString oldName;
};
