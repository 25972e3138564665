// Turns a placeholder in a dialog into a tree-list with a header and scroll bars. Notifications of the tree
// and the header are passed on to the dialog.
#pragma once

#include "skin/controls/skinscrollbar.h"
#include "skin/lists/treelistctrl.h"

class TreeListFrame : public CWnd
{
public:
    TreeListFrame();
    ~TreeListFrame() override { Destroy(); } // also destroys its child windows

    // Attaches to the placeholder and moves it. Returns false if the dialog has no such control.
    bool CreateControl(int placeholder, HWND owner, const CRect& rect);

    // Sorts the children of the item and of its following siblings, on all levels.
    void SortAllLevels(int column, bool ascending, HTREEITEM first);

    // Widens the last column to fill the remaining space.
    void StretchLastColumn();

    bool sorts = true; // when the user clicks the header
    TreeListCtrl tree;
    SkinVScrollBar vertBar; // ends above the horizontal bar, unless its `corner` is false
    SkinHScrollBar horzBar;

protected:
    void PreSubclassWindow() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    static constexpr int HeaderId = 370, TreeId = 373;

    void OnPaint();
    LRESULT OnEraseBackground(WPARAM, LPARAM) { return TRUE; }
    LRESULT OnSize(WPARAM, LPARAM);
    LRESULT OnSetFont(WPARAM newFont, LPARAM redraw);
    LRESULT OnHScroll(WPARAM, LPARAM);
    void OnLButtonDblClk();
    LRESULT OnHeaderClick(const NMHEADERW& notification);
    void OnHeaderChanged();

    void LayoutScrollBars();
    void SyncScrollBars();
    void PlaceHeader();

    int columnsWidth = 0; // when the header was last arranged
};
