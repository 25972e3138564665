// A page that asks for settings of a production.
#pragma once

#include "editor/render/exportsettings.h"
#include "skin/skindialog.h"

class OutputPage : public SkinDialog
{
public:
    explicit OutputPage(int templateId) : SkinDialog(templateId) { noCaption = true; }

    // Writes the page's choices. False when they will not do: the user has been told why.
    virtual bool Collect(ExportSettings& settings) = 0;

protected:
    // Hints stand back behind the labels.
    HBRUSH OnCtlColor(HDC dc, HWND control) override;
};

// Shows a page of the parent at its control IDC_PAGE_PLACE, in the order of the tab stops too. The page gets
// its window the first time.
void ShowPage(const CWnd& parent, CDialog& page);
