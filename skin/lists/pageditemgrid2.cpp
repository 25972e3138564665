#include "skin/lists/pageditemgrid2.h"

PagedItemGrid2::PagedItemGrid2()
{
    OnMessage(WM_GETDLGCODE, &PagedItemGrid2::OnGetDlgCode);
    OnMessage(WM_KEYDOWN, &PagedItemGrid2::OnKeyDown);
    OnMessage(WM_LBUTTONDOWN, &PagedItemGrid2::OnLButtonDown);
    OnMessage(WM_LBUTTONDBLCLK, &PagedItemGrid2::OnLButtonDown);
    OnMessage(WM_LBUTTONUP, &PagedItemGrid2::OnLButtonUp);
    OnMessage(WM_CAPTURECHANGED, &PagedItemGrid2::OnLost);
    OnMessage(WM_KILLFOCUS, &PagedItemGrid2::OnLost);
}

bool PagedItemGrid2::Create(HWND owner)
{
    return CWnd::Create({.style = WS_POPUP, .exStyle = WS_EX_TOOLWINDOW, .parent = owner});
}

void PagedItemGrid2::DropDown(const CRect& place)
{
    Select(selectedBefore = selected);
    focusBefore = GetFocus();
    Move(place);
    Show();
    SetFocus(*this);
    SetCapture(*this);
    open = true;
}

void PagedItemGrid2::Close(bool choose)
{
    if (!std::exchange(open, false)) return;
    if (!choose) selected = selectedBefore;
    ReleaseCapture();
    SetFocus(focusBefore); // must come first, or Windows might activate another program
    Show(false);
    if (choose) SendMessageW(notifyWindow, UWM_GRID_ITEM_SELECTED, 0, 0);
}

LRESULT PagedItemGrid2::OnKeyDown(WPARAM wParam, LPARAM lParam)
{
    if (wParam == VK_RETURN && selected >= 0) {
        Close(true);
        return 0;
    }
    if (wParam == VK_ESCAPE || wParam == VK_TAB) {
        Close(false);
        return 0;
    }
    return PagedItemGrid::OnKeyDown(wParam, lParam);
}

void PagedItemGrid2::OnLButtonDown(UINT, CPoint point)
{
    if (!ClientRect().Contains(point)) return Close(false);
    if (const int item = ItemAt(point); item >= 0) Select(item);
}

void PagedItemGrid2::OnLButtonUp(UINT keys, CPoint point)
{
    PagedItemGrid::OnLButtonUp(keys, point);
    if (IsOnSelected(point)) Close(true);
}
