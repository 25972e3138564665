// Further functions of the tree with columns.
#pragma once

#include "skin/lists/treelistframe.h"

// Returns 0 for left, 1 for right and 2 for centred.
int GetColumnAlign(const TreeListCtrl& tree, int column);
inline bool DeleteRootChildAt(TreeListCtrl& tree, int position)
{
    return tree.DeleteItem(tree.GetRootChildAt(position));
}
inline CString GetRootItemText(const TreeListCtrl& tree, int position, int column)
{
    return tree.GetItemText(tree.GetRootChildAt(position), column);
}
// Returns the first match among the item and its following siblings. The text must be equal, and also the
// value unless it is 0.
HTREEITEM FindItem(const TreeListCtrl& tree, std::string_view text, int column, HTREEITEM start = nullptr,
                   LPARAM value = 0);
// Paints the background over the rows. They are visible again after the next repaint.
void FillBackground(const TreeListCtrl& tree);

// Allows templates to use the class "TREELISTFRAME" instead of a static control.
void RegisterTreeListFrame();
// Returns whether there are more rows than fit into the tree.
bool HasVerticalRange(const TreeListFrame& frame);
