// The base of pages with settings for a production.
#pragma once

#include "editor/render/exportsettings.h"
#include "skin/skindialog.h"

class OutputPage : public SkinDialog
{
public:
    explicit OutputPage(int templateId) : SkinDialog(templateId) { noCaption = true; }

    // Stores the settings of the page. Tells the user and returns false if they are invalid.
    virtual bool Collect(ExportSettings& settings) = 0;

protected:
    // Draws hints in a weaker colour than labels.
    HBRUSH OnCtlColor(HDC dc, HWND control) override;
};

// Shows a page at the place of the parent's control IDC_PAGE_PLACE, including the tab order. Creates its
// window the first time.
void ShowPage(const CWnd& parent, CDialog& page);
