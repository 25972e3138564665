// What the dialogs with a callout's text and font have in common.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "editor/project/content/companions.h"

class CalloutTextDialog : public LiveDialog<CalloutItem>
{
protected:
    CalloutTextDialog(int templateId, HWND parent, const CalloutItem& callout);

    // The text has the focus.
    bool OnInitDialog() override;
    // The dialog of the fonts has chosen a colour too.
    virtual void ShowFont();

private:
    void OnTextChanged();
    void SelectFont();
};
