// Edits a title clip, which is a named card with text.
#pragma once

#include "spare/editor/dialogs/textlookdialog.h"

class TitleClipEditorDialog : public TextLookDialog
{
public:
    explicit TitleClipEditorDialog(HWND parent = nullptr);

    CString name, text;
    int align = -1; // unchanged, because its list has no entries
    int x = 0, y = 0, width = 0, height = 0;
};
