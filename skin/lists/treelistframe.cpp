/*
 * Joins a header, a tree and two scroll bars into one control in place of a dialog's placeholder.
 * The child windows are created when the frame attaches, and a layout pass then places them.
 * Sideways scrolling moves the header to the left, and the tree is repainted at the header's
 * columns. The tree reports changes of its extent back to the frame, which updates the bars and
 * the header, while unanswered notifications go on to the dialog.
 */
#include "skin/lists/treelistframe.h"

#include "skin/skinhost.h"

TreeListFrame::TreeListFrame()
{
    OnMessage(WM_PAINT, &TreeListFrame::OnPaint);
    OnMessage(WM_ERASEBKGND, &TreeListFrame::OnEraseBackground);
    OnMessage(WM_SIZE, &TreeListFrame::OnSize);
    OnMessage(WM_SETFONT, &TreeListFrame::OnSetFont);
    OnMessage(WM_DPICHANGED_AFTERPARENT, &TreeListFrame::LayoutScrollBars);
    OnMessage(WM_HSCROLL, &TreeListFrame::OnHScroll);
    OnMessage(WM_LBUTTONDBLCLK, &TreeListFrame::OnLButtonDblClk);
    // The header sends the W or A form of the message, depending on its parent.
    OnNotify(HeaderId, HDN_ITEMCLICKW, &TreeListFrame::OnHeaderClick);
    OnNotify(HeaderId, HDN_ITEMCLICKA, &TreeListFrame::OnHeaderClick);
    OnNotify(HeaderId, HDN_ITEMCHANGEDW, &TreeListFrame::OnHeaderChanged);
    OnNotify(HeaderId, HDN_ITEMCHANGEDA, &TreeListFrame::OnHeaderChanged);
    OnNotify(HeaderId, NM_RELEASEDCAPTURE, &TreeListFrame::PlaceHeader);
    tree.onExtentChanged = [this] { SyncScrollBars(); };
    vertBar.target = &tree;
    horzBar.notifyParent = true;
}

bool TreeListFrame::CreateControl(int placeholder, HWND owner, const CRect& rect)
{
    if (!Subclass(GetDlgItem(owner, placeholder))) return false;
    Move(rect);
    return true;
}

void TreeListFrame::PreSubclassWindow()
{
    // Tab must move on to the tree inside.
    ChangeStyle(WS_TABSTOP, WS_CLIPCHILDREN);
    SetWindowLongPtrW(*this, GWL_EXSTYLE, GetWindowLongPtrW(*this, GWL_EXSTYLE) | WS_EX_CONTROLPARENT);
    tree.header.Create({.className = WC_HEADERW,
                        .style = WS_CHILD | WS_VISIBLE | HDS_BUTTONS,
                        .parent = *this,
                        .id = HeaderId});
    // TVS_NOHSCROLL stops the tree from scrolling sideways by itself, which would shift its rows
    // against the header.
    tree.Create({.className = WC_TREEVIEWW,
                 .style = WS_CHILD | WS_VISIBLE | WS_TABSTOP | TVS_HASBUTTONS | TVS_LINESATROOT |
                          TVS_SHOWSELALWAYS | TVS_FULLROWSELECT | TVS_NOHSCROLL | TVS_NOTOOLTIPS,
                 .parent = *this,
                 .id = TreeId});
    vertBar.Create(*this);
    horzBar.Create(*this);
    LayoutScrollBars();
}

// Layout. To scroll the columns, the header is moved to the left. The tree paints its rows at the columns of
// the header.

LRESULT TreeListFrame::OnSize(WPARAM, LPARAM)
{
    const LRESULT result = Default();
    LayoutScrollBars();
    return result;
}

// On a screen with another scale, Windows gives a new font only to the controls of the dialog.
LRESULT TreeListFrame::OnSetFont(WPARAM newFont, LPARAM redraw)
{
    const LRESULT result = Default();
    tree.header.Send(WM_SETFONT, newFont, redraw);
    tree.Send(WM_SETFONT, newFont, redraw);
    return result;
}

void TreeListFrame::LayoutScrollBars()
{
    const CRect client = ClientRect();
    const int bar = Scale(SkinScrollBar::BarSize), top = tree.header.UsualHeight();
    const int right = client.right - bar, bottom = client.bottom - bar;
    tree.Move(CRect(0, top, right, bottom));
    vertBar.Move(CRect(right, top, right + bar, bottom + bar));
    horzBar.Move(CRect(0, bottom, right, bottom + bar));
    PlaceHeader();
}

void TreeListFrame::SyncScrollBars()
{
    // The tree can report changes before the bars exist, as it is created first.
    if (!horzBar.Exists()) return;
    vertBar.SyncWithTarget();
    // PlaceHeader invalidates the tree, and each paint leads back here, so without the width check
    // the tree would repaint endlessly. While the user drags a column's edge, the header holds the
    // mouse capture and isn't moved; NM_RELEASEDCAPTURE catches up later.
    if (tree.GetTotalWidth() != columnsWidth && GetCapture() != tree.header) PlaceHeader();
}

void TreeListFrame::PlaceHeader()
{
    const int step = Scale(10), room = tree.ClientRect().Width();
    const int before = std::exchange(columnsWidth, tree.GetTotalWidth());
    const int hidden = std::max(0, columnsWidth - room);
    // Rounds up so that the last position reaches the end. With 205 hidden pixels and a step of
    // 10, the limit is 22 and the positions run from 0 to 21.
    horzBar.limit = (hidden + step - 1) / step + 1;
    horzBar.pageSize = room / step;
    // If a column becomes narrower, scrolls back so that no space remains after the last one.
    horzBar.position =
        columnsWidth < before ? horzBar.limit - 1 : std::min(horzBar.position, horzBar.limit - 1);
    horzBar.SyncWithTarget();
    // Position 21 would move the header by 210 pixels, but it stops at the 205 that are hidden.
    const int left = -std::min(hidden, horzBar.position * step);
    tree.header.Move(CRect(left, 0, ClientRect().right, tree.header.UsualHeight()));
    tree.Invalidate();
}

LRESULT TreeListFrame::OnHScroll(WPARAM, LPARAM)
{
    PlaceHeader();
    return 0;
}

void TreeListFrame::StretchLastColumn()
{
    const int rest = tree.ClientRect().Width() - tree.GetTotalWidth(), last = tree.GetColumnCount() - 1;
    // With a width of 300 and columns of 100 and 120, the last one becomes 200.
    if (rest > 0 && last >= 0) tree.header.SetColumnWidth(last, tree.GetColumnWidth(last) + rest);
    PlaceHeader();
}

void TreeListFrame::OnPaint()
{
    const CPaintDC dc(*this);
    dc.FillSolidRect(ClientRect(), SkinHost::Get().Look().list.trackColor);
}

// Notifications of the tree and its header.

LRESULT TreeListFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    const LRESULT result = CWnd::WindowProc(message, wParam, lParam);
    // A result of 0 counts as unanswered and sends the notification on with its parameters
    // unchanged.
    return message == WM_NOTIFY && !result ? SendMessageW(GetParent(*this), message, wParam, lParam) : result;
}

LRESULT TreeListFrame::OnHeaderClick(const NMHEADERW& notification)
{
    if (!sorts) return TRUE;
    tree.SortChildren(notification.iItem, false);
    // The first root item is looked up after the root level is sorted, so the walk begins at its
    // new start.
    SortAllLevels(notification.iItem, false, tree.GetRootChildAt(0));
    return TRUE;
}

void TreeListFrame::OnHeaderChanged()
{
    tree.Invalidate();
}

void TreeListFrame::SortAllLevels(int column, bool ascending, HTREEITEM first)
{
    for (HTREEITEM item = first; item; item = tree.Next(item, TVGN_NEXT)) {
        const HTREEITEM child = tree.GetChildAt(item, 0);
        if (!child) continue;
        tree.SortChildren(column, ascending, item);
        // Looks up the first child again, since after the sort `child` may stand further down and
        // the siblings before it would be missed.
        SortAllLevels(column, ascending, tree.GetChildAt(item, 0));
    }
}

void TreeListFrame::OnLButtonDblClk()
{
    SendMessageW(GetParent(*this), WM_LBUTTONDBLCLK, 0, 0);
}
