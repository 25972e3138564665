// What dialogs do with the rows of their lists: choosing, finding, moving and numbering.
#pragma once

#include <climits>

#include "framework/controls.h"

// The row becomes the only selected one and comes into view.
void SelectListRow(int row, CListCtrl& list);
// The first row whose text is the given one or, unless it must be whole, begins with it; -1 when there is
// none. Capital letters count as small ones.
int FindListItem(const CListCtrl& list, std::string_view text, bool whole);
// Selects the first row whose cell begins so, in small letters or capitals. False when there is none.
bool SelectRowByPrefix(std::string_view text, int column, CListCtrl& list);
// The first row in which each of the columns holds its value somewhere, or -1.
int FindRowByColumns(const CListCtrl& list, const std::vector<int>& columns, const CStringArray& values,
                     bool caseSensitive = true);

std::vector<int> ListRows(const CListCtrl& list, bool selectedOnly);
// Both return the number of rows.
int SelectAllRows(CListCtrl& list);
int DeleteSelectedRows(CListCtrl& list, bool firstOnly = false);

// Exchange texts from a column on. Data, pictures and checks stay where they are.
void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow);
void MoveSelectedRowUp(CListCtrl& list, int firstColumn = 0);
void MoveSelectedRowDown(CListCtrl& list, int firstColumn = 0);

// Writes 1, 2, 3 or, from zero, 0, 1, 2 into the column, counted from the list's first row.
void NumberListRows(CListCtrl& list, int column = 0, int firstRow = 0, bool fromZero = false);

void CopyRowTexts(const CListCtrl& source, CListCtrl& target, int sourceRow, int targetRow, int firstColumn,
                  int lastColumn);
// The new row has that many cells: that of the key column, then those of the source from its first one on.
void AppendRowCopy(const CListCtrl& source, CListCtrl& target, int sourceRow, int keyColumn, int columnCount);

// Which rows are appended to another list, and how.
struct RowCopy
{
    enum Relation
    {
        AtMost = -2,
        Less,
        Equal,
        Greater,
        AtLeast
    };
    static constexpr int AllRows = -1, SelectedRows = -2;

    int row = AllRows;
    int firstRow = 0, lastRow = INT_MAX; // of AllRows
    int keyColumn = 0, columnCount = 1;
    int testColumn = 0;
    Relation relation = Equal; // of that column's cell to the value
};
void CopyRowsByNumber(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, int value);
void CopyRowsByText(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, std::string_view value);
