// Copies items from one tree to another. The data of an item is null or points to a text. The texts of the
// copies are in `texts`, which must exist as long as the target tree.
#pragma once

#include "framework/controls.h"

using TreeTexts = std::deque<CString>;

HTREEITEM CopyTreeBranch(HTREEITEM item, const CTreeCtrl& source, HTREEITEM parent, CTreeCtrl& target,
                         bool recursive, TreeTexts& texts);
// Copies the whole source tree below the first item of the target, or to the top level of an empty target.
void CopyTreeBranches(const CTreeCtrl& source, CTreeCtrl& target, TreeTexts& texts);
