// Sets the text and the font of a callout without a shape.
#pragma once

#include "editor/dialogs/callouts/callouttextdialog.h"
#include "editor/dialogs/callouts/resource.h"
#include "editor/resource.h"

class TextFontDialog : public CalloutTextDialog
{
public:
    TextFontDialog(HWND parent, const CalloutItem& callout)
        : CalloutTextDialog(IDD_CALLOUT_TEXT, parent, callout)
    {
        title = LoadText(IDS_TITLE_CALLOUT_TEXT);
    }
};
