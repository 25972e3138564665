// The base of the dialogs that edit a callout's text and font.
#pragma once

#include "editor/dialogs/livedialog.h"
#include "editor/project/content/companions.h"

class CalloutTextDialog : public LiveDialog<CalloutItem>
{
protected:
    CalloutTextDialog(int templateId, HWND parent, const CalloutItem& callout);

    // Sets the focus to the text.
    bool OnInitDialog() override;
    bool HasNewText() override { return record.text != formerText; }
    // Called when the font dialog has been closed. It also selects the colour.
    virtual void ShowFont();

private:
    void OnTextChanged();
    void SelectFont();

    const CString formerText;
};
