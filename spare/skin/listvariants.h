// Further functions of the skinned list.
#pragma once

#include "skin/lists/skinlistctrl.h"

inline void SetHeaderColor(SkinListCtrl& list, int red, int green, int blue, int step)
{
    list.header.SetGradient(red, green, blue, step);
}
inline void SetHeaderTextColor(SkinListCtrl& list, COLORREF color)
{
    list.header.SetTextColor(color);
}
inline void RedrawHeader(SkinListCtrl& list)
{
    list.header.Invalidate();
}
// Both also apply to the scroll bars.
inline void HideAll(SkinListCtrl& list)
{
    list.Show(false);
}
inline void EnableAll(SkinListCtrl& list, bool enable)
{
    list.Enable(enable);
}
// Sorts the rows from `first` to `last` by the text of the column, byte by byte. A `last` of -1 stands for
// the end. Rows with equal texts keep their order. Returns false if there is nothing to sort.
bool SortByColumn(SkinListCtrl& list, int column, bool ascending, int first = 0, int last = -1);
