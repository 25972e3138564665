/*
 * Colours the hints on pages with settings and puts such a page in the place that its parent
 * reserves for it.
 */
#include "editor/production/outputpage.h"

#include "editor/production/resource.h"
#include "skin/itemrect.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

HBRUSH OutputPage::OnCtlColor(HDC dc, HWND control)
{
    const HBRUSH brush = SkinDialog::OnCtlColor(dc, control);
    const SkinLook& look = SkinHost::Get().Look();
    if (control == Item(IDC_DEFAULTS_NOTE) || control == Item(IDC_FORMAT_DESCRIPTION))
        SetTextColor(dc, Mix(look.staticTextColor, look.dialogColor, 0.25));
    return brush;
}

void ShowPage(const CWnd& parent, CDialog& page)
{
    if (!page.Exists()) page.Create(parent);
    const CRect place = ItemRect(parent, IDC_PAGE_PLACE);
    // Inserted behind the placeholder in the window order, the page takes over its turn for the
    // Tab key. SWP_NOSIZE makes the two zeros irrelevant.
    SetWindowPos(page, parent.Item(IDC_PAGE_PLACE), place.left, place.top, 0, 0,
                 SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}
