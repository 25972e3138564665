/*
 * Changes list rows through their cell texts and keeps the selection on the row that the user is
 * moving.
 */
#include "skin/lists/listrows.h"

void SelectListRow(int row, CListCtrl& list)
{
    if (row < 0 || row >= list.Count()) return;
    // Each search continues after the last row found, until -1. The wanted row is left alone, so
    // it doesn't lose its selection in between.
    for (int other = list.Selected(); other >= 0; other = list.Selected(other))
        if (other != row) list.Select(other, false);
    list.Select(row);
    list.Send(LVM_ENSUREVISIBLE, row, FALSE);
}

void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow)
{
    for (int column = firstColumn; column < list.ColumnCount(); ++column) {
        const CString text = list.CellText(row, column);
        list.SetCellText(row, column, list.CellText(otherRow, column));
        list.SetCellText(otherRow, column, text);
    }
    SelectListRow(otherRow, list);
}

void MoveSelectedRowUp(CListCtrl& list, int firstColumn)
{
    // This excludes the top row and also -1, no selection.
    if (const int row = list.Selected(); row > 0) SwapRows(list, firstColumn, row, row - 1);
}

void MoveSelectedRowDown(CListCtrl& list, int firstColumn)
{
    const int row = list.Selected();
    if (row >= 0 && row + 1 < list.Count()) SwapRows(list, firstColumn, row, row + 1);
}

void NumberListRows(CListCtrl& list, int column, int firstRow, bool fromZero)
{
    // Numbers follow the position in the list: with firstRow 2, the first one written is 3.
    for (int row = firstRow; row < list.Count(); ++row)
        list.SetCellText(row, column, Format("%d", fromZero ? row : row + 1));
}
