// Items as cells with a picture, a caption or both, page by page, with buttons at the right edge that turn
// the pages. The keyboard goes through the items too.
#pragma once

#include <functional>
#include <map>

#include "common/drawing/images.h"
#include "framework/controls.h"

// To the parent when the user selects an item; both parameters are 0. UWM_COLOR_CANCELLED has the same
// number, and a control's id as lParam.
constexpr UINT UWM_GRID_ITEM_SELECTED = WM_USER + 1005;

class PagedItemGrid : public CWnd
{
public:
    PagedItemGrid();
    bool Create(HWND parent, int id, const CRect& rect = {})
    {
        return CreateWindowOf(
            {.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .rect = rect, .parent = parent, .id = id});
    }

    // The owner says how many items there are and what they look like. Pictures stay the owner's; where there
    // is none, the caption has the whole cell.
    void SetItemCount(int count);
    std::function<Gdiplus::Image*(int item)> pictureOf;
    std::function<CString(int item)> captionOf;
    void InvalidateGrid(); // other pictures or captions, though the count is the same
    void InvalidateItem(int item);
    int columns = 4, rows = 4, gap = 10;

    int Selected() const { return selected; } // -1 when none is
    void Select(int item);                    // tells nobody

    enum PageStep
    {
        FirstPage,
        PreviousPage,
        NextPage,
        LastPage
    };
    void GoToPage(PageStep step);

    // On the selected item, which is at clickPoint. Enter counts as a double click, and the menu key as a
    // right click.
    std::function<void()> onClick, onDoubleClick, onRightClick;
    CPoint clickPoint;

protected:
    bool CreateWindowOf(const WndCreate& create);
    virtual void OnSelected();
    virtual bool HasPager() const { return true; }
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool IsOnSelected(CPoint point) const { return selected >= 0 && ItemAt(point) == selected; }

    int ItemAt(CPoint point) const; // -1 in no cell, and in one without an item

    int itemCount = 0, page = 0, selected = -1;

private:
    int PageSize() const { return columns * rows; }
    int PageCount() const { return (itemCount + PageSize() - 1) / PageSize(); }
    bool CanGo(int step) const { return step <= PreviousPage ? page > 0 : page + 1 < PageCount(); }
    CRect CellRect(int cell) const;
    int CellAt(CPoint point) const;
    CRect PagerRect(int step) const;
    int PagerAt(CPoint point) const;
    void SelectByUser(int item);
    void Call(const std::function<void()>& callback, CPoint point);

    void OnPaint();
    void DrawItem(const CDC& dc, const CRect& cell, int item);
    Gdiplus::Image* FittedPicture(int item, const CRect& place);
    void DrawPager(const CDC& dc, int step) const;
    LRESULT OnErase(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnGetDlgCode(WPARAM, LPARAM lParam);
    void OnDoubleClick(UINT keys, CPoint point);
    LRESULT OnContextMenu(WPARAM, LPARAM lParam);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave() { Hover(-1); }
    void Hover(int step);
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM);
    void OnFocusChange() { Invalidate(); }

    int hoveredPager = -1, wheelTurned = 0;
    // The owner's pictures may be photos, so those of a page are kept in the size of their cells.
    std::map<int, ImagePtr> fitted;
    int fittedPage = 0;
    CToolTipCtrl tooltip;
};
