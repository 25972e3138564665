/*
 * Shows a menu as the bar of a window and paints the items of the bar itself, while items of the
 * popup menus go to the base class. AttachTo connects the loaded menu to a window, and the
 * destructor undoes its steps in reverse order.
 */
#include "spare/skin/skinmenubar.h"

#include "skin/painting/gradient.h"
#include "skin/skinhost.h"

SkinMenuBar::~SkinMenuBar()
{
    // The window is null if AttachTo was never called, and IsWindow is also false once the window
    // was destroyed.
    if (!IsWindow(window)) return;
    SetMenu(window, nullptr);
    EndDrawing(window);
}

bool SkinMenuBar::LoadMenuWithImages(int menuId, int toolbarId, int imageWidth)
{
    if (!Load(menuId)) return false;
    AddToolbarImages(toolbarId, imageWidth);
    return true;
}

void SkinMenuBar::AttachTo(HWND newWindow)
{
    window = newWindow;
    BeginDrawing(window, *this);
    SetMenu(window, *this);
}

void SkinMenuBar::MeasureItem(MEASUREITEMSTRUCT& measure) const
{
    SkinMenu::MeasureItem(measure);
    if (!IsOnBar(measure.itemData)) return;
    const CClientDC dc(nullptr);
    const SelectGuard selected(dc, font);
    measure.itemWidth = dc.TextSize(reinterpret_cast<const Item*>(measure.itemData)->text).cx;
}

// The items of the bar have neither pictures nor arrows.
void SkinMenuBar::DrawItem(const DRAWITEMSTRUCT& draw) const
{
    if (!IsOnBar(draw.itemData)) return SkinMenu::DrawItem(draw);
    const SkinLook& look = SkinHost::Get().Look();
    const CRect place = draw.rcItem, row({0, 0}, place.Size());
    // Paints into memory at the origin and copies the finished row at the end, so the bar doesn't
    // flicker.
    const CMemoryDC dc(draw.hDC, row.Size());
    dc.FillSolidRect(row, look.panelColor);
    if (draw.itemState & (ODS_SELECTED | ODS_HOTLIGHT)) FillGradient(dc, row, look.checkedButton);
    const SelectGuard selected(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, TextColor(draw.itemState));
    dc.DrawText(reinterpret_cast<const Item*>(draw.itemData)->text, row,
                DT_SINGLELINE | DT_CENTER | DT_VCENTER | (draw.itemState & ODS_NOACCEL ? DT_HIDEPREFIX : 0u));
    BitBlt(draw.hDC, place.left, place.top, row.Width(), row.Height(), dc, 0, 0, SRCCOPY);
}
