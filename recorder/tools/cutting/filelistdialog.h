// Lets the user select and arrange the files that will be merged.
#pragma once

#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class FileListDialog : public SkinDialog
{
public:
    FileListDialog(HWND parent, const CString& pattern);

    CStringArray files; // in the list at the start, and after IDOK, which needs at least two

private:
    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    void OnOK() override;
    void Add();
    void AddToList(const CStringArray& paths);
    CStringArray ListedFiles() const;
    void Remove();
    void MoveUp();
    void MoveDown();

    const CString pattern;
    SkinGridList list;
    FlatButton upButton, downButton;
};
