// Sets how a caption is displayed.
#pragma once

#include "spare/editor/dialogs/textlookdialog.h"

class TextStyleDialog : public TextLookDialog
{
public:
    explicit TextStyleDialog(HWND parent = nullptr);

    CString typeText;
    int transparency = 0, align = 0, position = 0; // indexes in the three lists
};
