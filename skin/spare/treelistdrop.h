// Moves an item of a tree-list to where the user drops it, and turns a tree-list round for languages that are
// read from the right.
#pragma once

#include "skin/lists/treelistframe.h"

// Follows the mouse while its left button is held. Escape leaves the item where it is. Returns the moved
// item, or null.
HTREEITEM DragTreeItem(TreeListCtrl& tree, HTREEITEM item);

// Drops the item on another one; on null it goes to the top level. It is sorted in among the children of the
// first of these that takes it: the other item, when it has children or is a bold one of the top level, or
// its parent. Parents that are left without children go. Null for a drop on itself or below itself.
HTREEITEM DropTreeItem(TreeListCtrl& tree, HTREEITEM item, HTREEITEM target);

// Columns begin at the right edge, and the bar stands at the left one.
void MirrorTreeList(TreeListFrame& frame);
