// Shows notes on recording directly to WMV. After a failure, they don't blame Windows: it has no part in
// writing the file.
#pragma once

#include "skin/skindialog.h"

class WmvNoteDialog : public SkinDialog
{
public:
    explicit WmvNoteDialog(HWND parent = nullptr, bool isAfterFailure = false);

private:
    void Close() { EndDialog(IDOK); }

    CString text;
};
