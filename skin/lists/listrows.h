// Helpers for the rows of lists in dialogs: selecting, moving and numbering them.
#pragma once

#include "framework/controls.h"

// Selects only this row and scrolls it into view.
void SelectListRow(int row, CListCtrl& list);

// Swap the texts from one column on. The rows' data, pictures and check marks stay where they are.
void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow);
void MoveSelectedRowUp(CListCtrl& list, int firstColumn = 0);
void MoveSelectedRowDown(CListCtrl& list, int firstColumn = 0);

// Writes 1, 2, 3 or, with fromZero, 0, 1, 2 into the column, beginning at the top of the list.
void NumberListRows(CListCtrl& list, int column = 0, int firstRow = 0, bool fromZero = false);
