/*
 * Copies an item before its children, so that each child can be added below the copy of its
 * parent.
 */
#include "spare/skin/treebranches.h"

HTREEITEM CopyTreeBranch(HTREEITEM item, const CTreeCtrl& source, HTREEITEM parent, CTreeCtrl& target,
                         bool recursive, TreeTexts& texts)
{
    const char* const data = reinterpret_cast<const char*>(source.ItemData(item));
    // A deque doesn't move its strings when it grows at the end, so the pointers stored in earlier
    // items stay valid.
    const HTREEITEM copy =
        target.Add(source.ItemText(item), parent, data ? LPARAM(texts.emplace_back(data).c_str()) : 0);
    if (!recursive) return copy;
    for (HTREEITEM child = source.Next(item, TVGN_CHILD); child; child = source.Next(child, TVGN_NEXT))
        CopyTreeBranch(child, source, copy, target, true, texts);
    return copy;
}

void CopyTreeBranches(const CTreeCtrl& source, CTreeCtrl& target, TreeTexts& texts)
{
    // Looked up before the loop; otherwise the first copy in an empty target would become the
    // parent of the others.
    const HTREEITEM first = target.Next(nullptr, TVGN_ROOT);
    for (HTREEITEM item = source.Next(nullptr, TVGN_ROOT); item; item = source.Next(item, TVGN_NEXT))
        CopyTreeBranch(item, source, first ? first : TVI_ROOT, target, true, texts);
}
