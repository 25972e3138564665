/*
 * Shows a grid of three by three cells at the given corner and leaves the chosen one in selection.
 * Anchors count from 0 to 8 row by row, so the remainder of a division by 3 is the column and the
 * quotient is the row. Painting, hit testing and the size of the popup all rest on Cell. Arrow
 * keys change selection at once, while a click changes it and closes the popup.
 */
#include "editor/dialogs/properties/anchorpickerpopup.h"

#include "editor/dialogs/properties/resource.h"
#include "skin/skinhost.h"

AnchorPickerPopup::AnchorPickerPopup(HWND parent, CPoint corner, int selection)
    : CDialog(IDD_ANCHOR_PICKER, parent), selection(selection), corner(corner)
{
    OnMessage(WM_PAINT, &AnchorPickerPopup::OnPaint);
    OnMessage(WM_LBUTTONDOWN, &AnchorPickerPopup::OnLButtonDown);
    OnMessage(WM_CANCELMODE, &AnchorPickerPopup::Close); // the user has switched to another program
}

CRect AnchorPickerPopup::Cell(int anchor) const
{
    // One pixel between the cells shows the background as grid lines. Without scaling, anchor 5 is
    // in column 2 and row 1 and starts at (43, 22).
    const int size = Scale(20);
    return CRect({1 + anchor % 3 * (size + 1), 1 + anchor / 3 * (size + 1)}, {size, size});
}

bool AnchorPickerPopup::OnInitDialog()
{
    Move(CRect(corner, CSize(Cell(8).right + 1, Cell(8).bottom + 1)));
    Post([this] { SetCapture(*this); }); // when it is visible, a click anywhere closes it
    return true;
}

bool AnchorPickerPopup::PreTranslateMessage(MSG& message)
{
    const WPARAM key = message.wParam;
    if (message.message != WM_KEYDOWN) return false;
    if (key == VK_SPACE || key == VK_RETURN) {
        Close();
        return true;
    }
    if (key < VK_LEFT || key > VK_DOWN) return false;
    // A selection outside the grid starts from the nearest cell. Column and row are limited
    // separately, so Right on anchor 2 stays there and does not wrap to anchor 3.
    const int from = std::clamp(selection, 0, 8);
    selection = std::clamp(from % 3 + (key == VK_RIGHT) - (key == VK_LEFT), 0, 2) +
                std::clamp(from / 3 + (key == VK_DOWN) - (key == VK_UP), 0, 2) * 3;
    Invalidate();
    return true;
}

void AnchorPickerPopup::OnPaint()
{
    const SkinLook& look = SkinHost::Get().Look();
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), look.buttonEdgeColor);
    for (int anchor = 0; anchor < 9; ++anchor)
        dc.FillSolidRect(Cell(anchor), anchor == selection ? look.accentColor : look.button.top);
}

void AnchorPickerPopup::OnLButtonDown(UINT, CPoint point)
{
    for (int anchor = 0; anchor < 9; ++anchor)
        if (Cell(anchor).Contains(point)) selection = anchor;
    Close();
}
