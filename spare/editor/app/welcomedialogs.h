// The dialogs that were shown at the start before there was a welcome page.
#pragma once

#include "spare/editor/app/resource.h"
#include "spare/editor/dialogs/sparedialogs.h"

// It is closed by OK or by the button in its caption. Its list stays empty.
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
