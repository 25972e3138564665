// A grid that drops down from a control of a dialog and lets the user choose one item. It has the keyboard
// focus and the mouse until the user chooses or clicks elsewhere.
#pragma once

#include "skin/lists/pageditemgrid.h"

class PagedItemGrid2 : public PagedItemGrid
{
public:
    PagedItemGrid2();
    bool Create(HWND owner);

    // Opens at a place of the screen, on the page of the selected item.
    void DropDown(const CRect& place);
    // Gets UWM_GRID_ITEM_SELECTED when the user has chosen an item. The grid is already closed then.
    HWND notifyWindow = nullptr;

private:
    void OnSelected() override {}
    bool HasPager() const override { return itemCount > columns * rows; }
    void Close(bool choose);
    LRESULT OnGetDlgCode(WPARAM, LPARAM) { return DLGC_WANTALLKEYS; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLost() { Close(false); }

    int selectedBefore = -1;
    HWND focusBefore = nullptr;
    bool open = false;
};
