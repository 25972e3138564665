// Shows items as cells with a picture, a caption or both. It has several pages, and buttons at the right edge
// to turn them. The arrow keys also move through the items.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "common/drawing/images.h"
#include "skin/skinhost.h"
#include "skin/windows/tooltippopup.h"

// Sent to the parent when the user selects an item. Both parameters are 0.
constexpr UINT UWM_GRID_ITEM_SELECTED = WM_USER + 1006;

class PagedItemGrid : public CWnd
{
public:
    PagedItemGrid();
    bool Create(HWND parent, int id, const CRect& rect = {})
    {
        return CWnd::Create(
            {.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP, .rect = rect, .parent = parent, .id = id});
    }

    // The owner sets the number of the items and provides their pictures, which still belong to it. Without a
    // picture, the caption fills the whole cell.
    void SetItemCount(int count);
    std::function<Gdiplus::Image*(int item)> pictureOf;
    std::function<CString(int item)> captionOf;
    void InvalidateGrid(); // Call it when pictures or captions change, but not their number.
    void InvalidateItem(int item);
    int columns = 4, rows = 4, gap = 10, pagerWidth = 20;
    // The colours, and the tooltips of the page buttons.
    const SkinLook* look = &SkinHost::Get().Look();

    int Selected() const { return selected; } // -1 if none is selected
    void Select(int item);                    // does not notify anyone

    enum PageStep
    {
        FirstPage,
        PreviousPage,
        NextPage,
        LastPage
    };
    void GoToPage(PageStep step);
    // The first item of the visible page, and the number of items on a page.
    int FirstOnPage() const { return page * PageSize(); }
    int PageSize() const { return columns * rows; }
    std::function<void()> onPageTurned;

    // Called for the selected item, which is at clickPoint. Enter counts as a double click, and the menu key
    // as a right click.
    std::function<void()> onClick, onDoubleClick, onRightClick;
    CPoint clickPoint;

    // Only tests and unused code use this.

    bool tipsBelow = false; // shows the tooltips of the page buttons below them instead of beside them

protected:
    virtual void OnSelected();
    virtual bool HasPager() const { return true; }
    virtual void DrawBackground(const CDC& dc) const { dc.FillSolidRect(ClientRect(), look->panelColor); }
    virtual void DrawContent(const CDC& dc, const CRect& cell, int item);
    LRESULT OnKeyDown(WPARAM wParam, LPARAM);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool IsOnSelected(CPoint point) const { return selected >= 0 && ItemAt(point) == selected; }

    int ItemAt(CPoint point) const; // -1 outside the cells and in an empty one

    int itemCount = 0, page = 0, selected = -1;

private:
    void ShowPage(int wanted);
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
    void OnMouseLeave() { Hover({-1, -1}); }
    void Hover(CPoint point);
    CString TipText() const;
    void ShowTip();
    LRESULT OnMouseWheel(WPARAM wParam, LPARAM);
    void OnFocusChange() { Invalidate(); }

    int hoveredPager = -1, hoveredItem = -1, wheelTurned = 0;
    // Pictures may be large photos, so those of the current page are cached in the size of their cells.
    std::map<int, ImagePtr> fitted;
    int fittedPage = 0;
    std::optional<TooltipPopup> popup;
};
