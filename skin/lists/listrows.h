// Helpers for the rows of lists in dialogs: selecting, finding, moving and numbering them.
#pragma once

#include <climits>

#include "framework/controls.h"

// Selects only this row and scrolls it into view.
void SelectListRow(int row, CListCtrl& list);
// Returns the first row whose text equals the given one or, unless `whole` is set, begins with it. Returns -1
// if there is none. The comparison is not case-sensitive.
int FindListItem(const CListCtrl& list, std::string_view text, bool whole);
// Selects the first row whose cell begins with the text, in any case. Returns false if there is none.
bool SelectRowByPrefix(std::string_view text, int column, CListCtrl& list);
// Returns the first row in which each of the columns contains its value, or -1.
int FindRowByColumns(const CListCtrl& list, const std::vector<int>& columns, const CStringArray& values,
                     bool caseSensitive = true);

std::vector<int> ListRows(const CListCtrl& list, bool selectedOnly);
// Both return the number of rows.
int SelectAllRows(CListCtrl& list);
int DeleteSelectedRows(CListCtrl& list, bool firstOnly = false);

// Swap the texts from one column on. The rows' data, pictures and check marks stay where they are.
void SwapRows(CListCtrl& list, int firstColumn, int row, int otherRow);
void MoveSelectedRowUp(CListCtrl& list, int firstColumn = 0);
void MoveSelectedRowDown(CListCtrl& list, int firstColumn = 0);

// Writes 1, 2, 3 or, with fromZero, 0, 1, 2 into the column, beginning at the top of the list.
void NumberListRows(CListCtrl& list, int column = 0, int firstRow = 0, bool fromZero = false);

void CopyRowTexts(const CListCtrl& source, CListCtrl& target, int sourceRow, int targetRow, int firstColumn,
                  int lastColumn);
// Appends a row with the cells of the key column and the first ones of the source.
void AppendRowCopy(const CListCtrl& source, CListCtrl& target, int sourceRow, int keyColumn, int columnCount);

// Describes which rows are appended to another list, and how.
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
    int firstRow = 0, lastRow = INT_MAX; // used by AllRows
    int keyColumn = 0, columnCount = 1;
    int testColumn = 0;
    Relation relation = Equal; // of the cell to the value
};
void CopyRowsByNumber(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, int value);
void CopyRowsByText(const CListCtrl& source, CListCtrl& target, const RowCopy& copy, std::string_view value);
