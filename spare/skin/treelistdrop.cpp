/*
 * Moves an item to the place where the user drops it. DragTreeItem handles messages and tracks the
 * item under the mouse until the button is released or the drag is cancelled, then hands the
 * target to DropTreeItem, which picks the new parent, moves the item, sorts and removes emptied
 * parents. A separate function switches a tree-list to a right-to-left layout.
 */
#include "spare/skin/treelistdrop.h"

#include "common/system/waiting.h"

namespace {

HTREEITEM Parent(const TreeListCtrl& tree, HTREEITEM item)
{
    return tree.Next(item, TVGN_PARENT);
}

HTREEITEM ResolveDropTarget(const TreeListCtrl& tree, HTREEITEM target)
{
    if (!target || tree.GetChildAt(target, 0)) return target;
    const HTREEITEM parent = Parent(tree, target);
    // A top-level item without children accepts the drop only if it is bold; otherwise the result
    // is null, which means the top level.
    return parent || !tree.GetItemBold(target) ? parent : target;
}

void Highlight(const TreeListCtrl& tree, HTREEITEM item)
{
    tree.Send(TVM_SELECTITEM, TVGN_DROPHILITE, LPARAM(item));
}

HTREEITEM ItemUnder(const TreeListCtrl& tree, CPoint point)
{
    TVHITTESTINFO hit{point};
    return HTREEITEM(tree.Send(TVM_HITTEST, 0, LPARAM(&hit)));
}

} // namespace

HTREEITEM DropTreeItem(TreeListCtrl& tree, HTREEITEM item, HTREEITEM target)
{
    for (HTREEITEM above = target; above; above = Parent(tree, above))
        if (above == item) return nullptr;
    const HTREEITEM newParent = ResolveDropTarget(tree, target);
    // Read before the move, because afterwards the old parent can't be found from the item.
    HTREEITEM left = Parent(tree, item);
    const HTREEITEM moved = tree.MoveItem(item, newParent);
    if (!moved) return nullptr;
    tree.SortChildren(0, true, newParent ? newParent : TVI_ROOT);
    // Climbs from the old parent and fetches the next one before deleting. If the new parent lies
    // on the way, the loop stops there, since it has a child now.
    while (left && !tree.GetChildAt(left, 0)) {
        const HTREEITEM empty = std::exchange(left, Parent(tree, left));
        tree.DeleteItem(empty);
    }
    if (newParent) tree.Expand(newParent, TVE_EXPAND);
    tree.Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(moved));
    return moved;
}

HTREEITEM DragTreeItem(TreeListCtrl& tree, HTREEITEM item)
{
    SetCapture(tree);
    GetAsyncKeyState(VK_ESCAPE); // discards an earlier key press
    HTREEITEM target = nullptr;
    bool isDropped = false, isCancelled = false;
    WaitWithMessages(
        [&] {
            POINT point;
            GetCursorPos(&point);
            ScreenToClient(tree, &point);
            target = ItemUnder(tree, point);
            Highlight(tree, target);
            isDropped = GetKeyState(VK_LBUTTON) >= 0;
            // The drag also ends if another window captures the mouse.
            isCancelled = GetAsyncKeyState(VK_ESCAPE) || GetCapture() != tree;
            return isDropped || isCancelled;
        },
        INFINITE);
    // If another window has the capture, it must keep it.
    if (GetCapture() == tree) ReleaseCapture();
    Highlight(tree, nullptr);
    // A cancellation wins if both happen in the same check.
    return isDropped && !isCancelled ? DropTreeItem(tree, item, target) : nullptr;
}

void MirrorTreeList(TreeListFrame& frame)
{
    for (const HWND window : {HWND(frame), HWND(frame.tree), HWND(frame.tree.header)})
        SetWindowLongPtrW(window, GWL_EXSTYLE, GetWindowLongPtrW(window, GWL_EXSTYLE) | WS_EX_LAYOUTRTL);
    // Calculates all positions again, since the windows may have moved.
    const CRect place = frame.WindowRect();
    frame.Send(WM_SIZE, SIZE_RESTORED, MAKELPARAM(place.Width(), place.Height()));
    RedrawWindow(frame, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}
