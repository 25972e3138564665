// What dialogs do with the rows of their lists: choosing, finding, moving and numbering.
#pragma once

#include "framework/controls.h"

// The row becomes the only selected one and comes into view.
void SelectListRow(int row, CListCtrl& list);
// The first row whose text is the given one or, unless it must be whole, begins with it; -1 when there is
// none. Capital letters count as small ones.
int FindListItem(const CListCtrl& list, std::string_view text, bool whole);

// Exchange texts from a column on. Data, pictures and checks stay where they are.
void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow);
void MoveSelectedRowUp(CListCtrl& list, int firstColumn = 0);
void MoveSelectedRowDown(CListCtrl& list, int firstColumn = 0);

// Writes 1, 2, 3 or, from zero, 0, 1, 2 into the column, counted from the list's first row.
void NumberListRows(CListCtrl& list, int column = 0, int firstRow = 0, bool fromZero = false);
