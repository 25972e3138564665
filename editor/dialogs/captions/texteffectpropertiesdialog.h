// Edits the text of a caption. Three tabs set its font and colours, a predefined style, and a motion.
#pragma once

#include <array>

#include "editor/dialogs/livedialog.h"
#include "editor/dialogs/pictures/librarygrid.h"
#include "editor/dialogs/properties/propertylistpage.h"
#include "editor/effects/libraries.h"
#include "editor/project/content/companions.h"

// Keeps three pages and a text field in step with the caption in `record`, and reports changes
// while the dialog is open. It refers to the caption styles of the caller's libraries without
// copying them, so these must outlive the dialog.
class TextEffectPropertiesDialog : public LiveDialog<CaptionItem>
{
public:
    TextEffectPropertiesDialog(HWND parent, const CaptionItem& caption, const DrawingLibraries& libraries);

private:
    bool OnInitDialog() override;
    bool HasNewText() override { return record.style.text != formerText; }
    void CreatePages();
    void AddRows();
    const CaptionStyleEntry* ChosenLook() const;
    void EnableColors();
    void ShowSelectedPage();
    void OnTextChanged();
    // Must have the order in which OnInitDialog adds the tabs, as the tab's index selects the
    // page.
    std::array<CWnd*, 3> Pages() { return {&rows, &styles, &motions}; }

    const CString formerText;
    const std::vector<CaptionStyleEntry>& looks;
    int textColorRow = 0, outlineColorRow = 0;
    CTabCtrl tabs;
    PropertyListPage rows;
    LibraryGrid styles, motions;
};
