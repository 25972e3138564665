// The base of dialogs in which the user may type longer texts. Esc is easily pressed once too often, so they
// ask before they drop one, and keep Windows from ending the session.
#pragma once

#include "framework/app.h"
#include "skin/skindialog.h"

class TypingDialog : public SkinDialog
{
protected:
    explicit TypingDialog(int templateId, HWND parent = nullptr) : SkinDialog(templateId, parent)
    {
        OnMessage(WM_QUERYENDSESSION, &TypingDialog::OnQueryEndSession);
    }

    // Returns whether "Cancel" would drop a text that the user has typed.
    virtual bool HasNewText() { return false; }

    void OnCancel() override
    {
        constexpr char warning[] = "Your changes will be lost.\nClose this window all the same?";
        if (!HasNewText() || AfxMessageBox(warning, MB_YESNO | MB_DEFBUTTON2) == IDYES)
            SkinDialog::OnCancel();
    }
    void OnCloseButton() override { OnCancel(); }

private:
    // Windows shows the reason, and the user decides whether to lose the text.
    LRESULT OnQueryEndSession(WPARAM, LPARAM)
    {
        if (!HasNewText()) return Default();
        ShutdownBlockReasonCreate(*this, L"A window with a new text is open.");
        return FALSE;
    }
};
