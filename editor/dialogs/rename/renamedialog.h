// Asks for the new name of an entry in the media library.
#pragma once

#include "skin/skindialog.h"

class RenameDialog : public SkinDialog
{
public:
    // The new name can have this number of bytes.
    RenameDialog(HWND parent, CString oldName, size_t mostBytes);

    CString newName; // after IDOK: not empty, and without blanks at its ends

private:
    void OnOK() override;

    CString oldName;
};
