// Copies from one tree to another. The data of an item is null or points to a text; the texts of the copies
// lie in `texts`, which the caller keeps as long as the target.
#pragma once

#include "framework/controls.h"

using TreeTexts = std::deque<CString>;

HTREEITEM CopyTreeBranch(HTREEITEM item, const CTreeCtrl& source, HTREEITEM parent, CTreeCtrl& target,
                         bool recursive, TreeTexts& texts);
// All of the source, under the target's first item, or at the top of an empty one.
void CopyTreeBranches(const CTreeCtrl& source, CTreeCtrl& target, TreeTexts& texts);
