// The page for title clips: cards with text, each in its own file. No command opens this page.
#pragma once

#include "skin/lists/skinlistctrl.h"
#include "skin/skindialog.h"

class TitleClipEditorDialog;

class TitleClipLibraryPage : public SkinDialog
{
public:
    TitleClipLibraryPage();

private:
    bool OnInitDialog() override;
    void OnSize();
    void OnPaint(const CDC& dc) override;
    void NewClip();
    void EditClip();
    void DeleteClip();
    int SelectedRow() const;
    void EditAndStore(TitleClipEditorDialog& editor, const CString& oldName);

    SkinGridList list;
};
