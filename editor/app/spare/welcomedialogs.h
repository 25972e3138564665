// What greeted the user before the welcome page.
#pragma once

#include "editor/app/spare/resource.h"
#include "editor/dialogs/spare/sparedialogs.h"

// Its OK or the button of its caption closes it. Nothing fills the list.
class LanguageSelectDialog : public SkinDialog
{
public:
    explicit LanguageSelectDialog(HWND parent = nullptr) : SkinDialog(IDD_LANGUAGE_SELECT, parent)
    {
        Choice(IDC_LANGUAGE_LIST, language);
    }

    int language = -1;

private:
    void OnCancel() override {}
};

using LegacyWelcomeDialog = BlankDialog<CDialog, IDD_LEGACY_WELCOME, true>;
