/*
 * Takes the place and text of each heading from its control, and the colours from the current
 * look.
 */
#include "skin/painting/heading.h"

#include "framework/font.h"
#include "skin/itemrect.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"

void DrawHeadings(const CWnd& dialog, const CDC& dc, std::initializer_list<int> ids)
{
    const SkinLook& look = SkinHost::Get().Look();
    const CFont bold = MakeFont({.points = 10, .weight = FW_SEMIBOLD}, int(GetDpiForWindow(dialog)));
    const SelectGuard font(dc, bold);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.accentColor);
    for (const int id : ids) {
        CRect rect = ItemRect(dialog, id);
        dc.DrawText(dialog.ItemText(id), rect, DT_SINGLELINE);
        // The line takes the last pixel row and comes after the text, so it covers anything there.
        rect.top = rect.bottom - 1;
        dc.FillSolidRect(rect, Shade(look.dialogColor, 24));
    }
}
