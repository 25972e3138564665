// The base of dialogs in which the user may type longer texts. Esc is easily pressed once too often, so they
// ask before they drop one.
#pragma once

#include "framework/app.h"
#include "skin/skindialog.h"

class TypingDialog : public SkinDialog
{
protected:
    using SkinDialog::SkinDialog;

    // Returns whether "Cancel" would drop a text that the user has typed.
    virtual bool HasNewText() { return false; }

    void OnCancel() override
    {
        constexpr char warning[] = "Your changes will be lost.\nClose this window all the same?";
        if (!HasNewText() || AfxMessageBox(warning, MB_YESNO | MB_DEFBUTTON2) == IDYES)
            SkinDialog::OnCancel();
    }
    void OnCloseButton() override { OnCancel(); }
};
