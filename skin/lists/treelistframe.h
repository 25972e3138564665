// Turns a placeholder in a dialog into a tree-list with its header and scroll bars. What the tree and the
// header say goes on to the dialog.
#pragma once

#include "skin/controls/skinscrollbar.h"
#include "skin/lists/treelistctrl.h"

class TreeListFrame : public CWnd
{
public:
    TreeListFrame();
    ~TreeListFrame() override { Destroy(); } // with all that lies in it

    // For templates that name the class "TREELISTFRAME" in place of a static control.
    static void RegisterWindowClass();
    // Takes over the placeholder and moves it to the rectangle. False when the dialog has no such control.
    bool CreateControl(int placeholder, HWND owner, const CRect& rect);

    // Sorts the children of the item and of those that follow it, and all below them.
    void SortAllLevels(int column, bool ascending, HTREEITEM first);
    // There are more rows than the tree shows.
    bool HasVerticalRange() const;

    // Gives the last column the room that the others leave.
    void StretchLastColumn();

    bool sorts = true; // at a click on the header
    TreeListCtrl tree;
    SkinVScrollBar vertBar;
    SkinHScrollBar horzBar;

protected:
    void PreSubclassWindow() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int HeaderId = 370, TreeId = 373;

    void OnPaint();
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSize(WPARAM, LPARAM);
    LRESULT OnHScroll(WPARAM, LPARAM);
    void OnLButtonDblClk();
    LRESULT OnHeaderClick(const NMHEADERW& notification);
    void OnHeaderChanged();

    void LayoutScrollBars();
    void SyncScrollBars();
    void PlaceHeader();

    int columnsWidth = 0; // when the header was last placed
};
