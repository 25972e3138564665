// Collects the files that are to be merged, in their order.
#pragma once

#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class FileListDialog : public SkinDialog
{
public:
    FileListDialog(HWND parent, const CString& pattern);

    CStringArray files; // after IDOK: two or more

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override;
    void Add();
    void Remove();
    void MoveUp();
    void MoveDown();

    const CString pattern;
    SkinGridList list;
    FlatButton upButton, downButton;
};
