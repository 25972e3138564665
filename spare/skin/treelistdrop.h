// Lets the user move an item of a tree-list by dragging, and mirrors a tree-list for languages that are read
// from right to left.
#pragma once

#include "skin/lists/treelistframe.h"

// Follows the mouse while the left button is pressed. Escape cancels the move. Returns the moved item, or
// null.
HTREEITEM DragTreeItem(TreeListCtrl& tree, HTREEITEM item);

// Moves the item below another one, or to the top level if the target is null. The new parent is the target
// if it has children or is a bold item of the top level, and otherwise the parent of the target. Parents
// without remaining children are deleted. Returns null if the target is the item itself or below it.
HTREEITEM DropTreeItem(TreeListCtrl& tree, HTREEITEM item, HTREEITEM target);

// The columns then start at the right edge, and the scroll bar is on the left.
void MirrorTreeList(TreeListFrame& frame);
