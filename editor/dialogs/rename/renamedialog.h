// Asks for a new name.
#pragma once

#include "skin/skindialog.h"

class RenameDialog : public SkinDialog
{
public:
    RenameDialog(HWND parent, CString oldName);

    CString newName; // after IDOK: not empty, and without blanks at its ends

private:
    void OnOK() override;

    CString oldName;
};
