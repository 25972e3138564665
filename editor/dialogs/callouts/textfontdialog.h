// The text and font of a callout that is only a text.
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
