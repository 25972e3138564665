// One title clip: a named card of text.
#pragma once

#include "editor/dialogs/spare/textlookdialog.h"

class TitleClipEditorDialog : public TextLookDialog
{
public:
    explicit TitleClipEditorDialog(HWND parent = nullptr);

    CString name, text;
    int align = -1; // its list has no entries, so it stays as the caller gave it
    int x = 0, y = 0, width = 0, height = 0;
};
