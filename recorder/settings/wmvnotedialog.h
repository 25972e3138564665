// Shows notes on recording directly to WMV.
#pragma once

#include "skin/skindialog.h"

class WmvNoteDialog : public SkinDialog
{
public:
    explicit WmvNoteDialog(HWND parent = nullptr);

private:
    void Close() { EndDialog(IDOK); }

    CString text;
};
