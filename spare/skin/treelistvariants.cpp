/*
 * Answers questions about the columns, items and scroll range of a tree-list, paints its
 * background and registers a window class. The functions keep no state of their own.
 */
#include "spare/skin/treelistvariants.h"

#include "skin/painting/gradient.h"

int GetColumnAlign(const TreeListCtrl& tree, int column)
{
    const UINT alignment = tree.header.Alignment(column);
    return alignment == DT_RIGHT ? 1 : alignment == DT_CENTER ? 2 : 0;
}

HTREEITEM FindItem(const TreeListCtrl& tree, std::string_view text, int column, HTREEITEM start, LPARAM value)
{
    // Children aren't searched. Without a start, the search begins at the first item of the top
    // level.
    for (HTREEITEM item = start ? start : tree.GetRootChildAt(0); item; item = tree.Next(item, TVGN_NEXT))
        if (tree.GetItemText(item, column) == text && (!value || tree.GetItemValue(item) == value))
            return item;
    return nullptr;
}

void FillBackground(const TreeListCtrl& tree)
{
    FillGradient(CClientDC(tree), tree.ClientRect(), tree.background);
}

void RegisterTreeListFrame()
{
    WNDCLASSW record{};
    record.style = CS_VREDRAW | CS_HREDRAW | CS_DBLCLKS | CS_GLOBALCLASS;
    record.lpfnWndProc = DefWindowProcW;
    record.hInstance = GetModuleHandleW(nullptr);
    record.hbrBackground = HBRUSH(GetStockObject(LTGRAY_BRUSH));
    record.lpszClassName = L"TREELISTFRAME";
    RegisterClassW(&record);
}

bool HasVerticalRange(const TreeListFrame& frame)
{
    int low = 0, high = 0;
    // Without a scroll bar the range is 0 to 0, so a high end of 0 means that there is nothing to
    // scroll.
    return GetScrollRange(frame.tree, SB_VERT, &low, &high) && high != 0;
}
